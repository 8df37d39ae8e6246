#include "document/KeptCopies.h"

#include "common/Paths.h"
#include "document/TempFiles.h"
#include "document/WyvDoc.h"
#include "platform/Text.h"

#include <algorithm>

// The names of its values are the copies' paths.
static constexpr const char* LIST_SECTION = "Temp Files\\Untold";

std::filesystem::path CopiesFolder(const CSettings& settings) {
    return LoadTempFilesSettings(settings).Directory / "Replaced";
}

std::filesystem::path NameCopy(const CSettings& settings, const std::filesystem::path& folder, const CWyvDoc& document,
                               const std::filesystem::path& former) {
    static constexpr size_t LONGEST_NAME = 50; // characters; time and number follow
    TTempFilesSettings files = LoadTempFilesSettings(settings);
    files.AddTimestampToSpectrum = true;
    if (const std::string& sample = document.GetProperties().sampleName; !sample.empty())
        files.Name = ReplaceInvalidFileNameChars(CutText(sample, LONGEST_NAME));
    const std::string name = MakeSpectrumTempFileName(files, &document, false).stem();
    if (former.parent_path() == folder && former.stem().string().starts_with(name))
        return folder / former.stem();
    return folder / FreeSpectrumName(folder, name);
}

TStatus WriteCopy(CSettings settings, const std::filesystem::path& copy, const CWyvDoc& document, EFlush flush) {
    if (const TStatus made = CreateDirectoryPath(copy.parent_path()); !made)
        return made;
    const TStatus written = ReplaceWholeFile(copy, document.MakeCopy(), flush);
    if (written)
        (void)settings.SetText(LIST_SECTION, copy.string(), "");
    return written;
}

void DeleteCopy(CSettings settings, const std::filesystem::path& copy) {
    std::error_code ignored;
    std::filesystem::remove(copy, ignored);
    TakeOffList(settings, copy);
}

void DeleteOldCopies(const CSettings& settings, const std::set<std::filesystem::path>& ofOpenDocuments) {
    static constexpr size_t MOST = 100;
    std::map<std::string, std::vector<std::filesystem::path>> measurements; // by the name that twins share
    for (const std::filesystem::path& path : ListFiles(CopiesFolder(settings)))
        if ((HasSpectrumExtension(path, false) || HasSpectrumExtension(path, true)) && !ofOpenDocuments.contains(path))
            measurements[path.stem()].push_back(path);
    const auto timeOf = [](const auto& measurement) {
        std::error_code ignored;
        return std::filesystem::last_write_time(measurement.second.back(), ignored);
    };
    while (measurements.size() > MOST) {
        const auto oldest = std::ranges::min_element(measurements, {}, timeOf);
        for (const std::filesystem::path& copy : oldest->second)
            DeleteCopy(settings, copy);
        measurements.erase(oldest);
    }
}

void TakeOffList(CSettings settings, const std::filesystem::path& copy) {
    (void)settings.DeleteValue(LIST_SECTION, copy.string());
}

std::map<std::filesystem::path, std::set<std::string>> TakeListedCopies(CSettings settings) {
    std::map<std::filesystem::path, std::set<std::string>> names;
    for (const std::filesystem::path copy : settings.ValueNames(LIST_SECTION))
        if (FileExists(copy))
            names[copy.parent_path()].insert(copy.stem());
    (void)settings.DeleteSection(LIST_SECTION);
    return names;
}
