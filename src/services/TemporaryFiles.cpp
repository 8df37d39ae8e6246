#include "services/TemporaryFiles.h"

#include "platform/Files.h"

#include <algorithm>

namespace fs = std::filesystem;

// The names of its values are the paths.
static constexpr const char* SECTION = "FilesToDelete";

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
