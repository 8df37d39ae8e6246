#include "services/TemporaryFiles.h"

#include "platform/Files.h"
#include "platform/Text.h"

#include <algorithm>

namespace fs = std::filesystem;

// The names of its values are the paths.
static constexpr const char* SECTION = "FilesToDelete";

fs::path MakeUniqueFileName(const fs::path& folder, std::string_view name, std::string_view extension) {
    std::error_code error;
    const fs::path place = folder.empty() ? fs::temp_directory_path(error) : folder;
    for (int number = 1;; number++) {
        fs::path path = place / (number == 1 ? std::string(name) : SafeFormat("%s (%d)", name, number));
        if (!path.has_extension())
            path.replace_extension(extension);
        if (!fs::exists(fs::symlink_status(path, error)))
            return path;
    }
}

void ScheduleFileDeletion(CSettings& settings, const fs::path& path) {
    (void)settings.SetText(SECTION, path.string(), ""); // at worst a temporary file stays
}

void DeleteScheduledFiles(CSettings& settings) {
    std::vector<std::string> paths = settings.ValueNames(SECTION);
    std::ranges::sort(paths, std::greater()); // so files come before their folder
    for (const std::string& path : paths) {
        if (IsInUse(path))
            continue;
        std::error_code error;
        fs::remove(path, error);
        if (!error)
            (void)settings.DeleteValue(SECTION, path);
    }
}
