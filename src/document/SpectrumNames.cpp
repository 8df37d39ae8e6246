#include "document/SpectrumNames.h"

#include "platform/Text.h"

#include <algorithm>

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
