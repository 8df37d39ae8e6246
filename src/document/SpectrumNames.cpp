#include "document/SpectrumNames.h"

#include "common/Paths.h"
#include "platform/Files.h"
#include "platform/Text.h"

#include <algorithm>
#include <array>

const char* SpectrumExtension(bool isLight) {
    return isLight ? ".wyl" : ".wyv";
}

bool HasSpectrumExtension(const std::filesystem::path& path, bool isLight) {
    return EqualNoCase(path.extension().string(), SpectrumExtension(isLight));
}

bool HasFileExtension(const std::filesystem::path& path) {
    const std::string extension = ToLower(path.extension().string());
    return extension.size() == std::string_view(".abc").size() &&
           std::all_of(extension.begin() + 1, extension.end(), [](char c) { return 'a' <= c && c <= 'z'; });
}

std::filesystem::path WithExtension(std::filesystem::path path, const std::string& extension) {
    return HasFileExtension(path) ? path.replace_extension(extension) : path += extension;
}

std::string FreeSpectrumName(const std::filesystem::path& folder, const std::string& name) {
    return FirstFreeName(name, [&](const std::string& candidate) {
        return std::ranges::none_of(std::array{false, true}, [&](bool isLight) {
            return FileExists(FindPathNoCase(folder / (candidate + SpectrumExtension(isLight))));
        });
    });
}
