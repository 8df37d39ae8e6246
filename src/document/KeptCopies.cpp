#include "document/KeptCopies.h"

#include "common/Paths.h"
#include "document/TempFiles.h"
#include "document/WyvDoc.h"
#include "platform/Text.h"

#include <algorithm>
#include <ranges>

#include <sys/stat.h>
#include <unistd.h>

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
        files.Name = FileNameOfSample(CutText(sample, LONGEST_NAME));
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
        PutOnList(settings, copy);
    return written;
}

void DeleteCopy(CSettings settings, const std::filesystem::path& copy) {
    std::error_code ignored;
    std::filesystem::remove(copy, ignored);
    TakeOffList(settings, copy);
}

// Several users may share the folder, and each is told only of his own copies.
static bool IsOwnSpectrum(const std::filesystem::path& path) {
    struct stat file = {};
    return (HasSpectrumExtension(path, false) || HasSpectrumExtension(path, true)) && stat(path.c_str(), &file) == 0 &&
           file.st_uid == geteuid();
}

void DeleteOldCopies(const CSettings& settings, const std::set<std::string>& ofOpenDocuments) {
    static constexpr size_t LATER_ONES = 100;
    std::error_code ignored;
    const std::filesystem::path folder = CopiesFolder(settings);
    std::map<std::string, std::filesystem::file_time_type> measurements; // by the name that twins share
    for (const std::filesystem::path& path : ListFiles(folder))
        if (IsOwnSpectrum(path) && !ofOpenDocuments.contains(path.stem()))
            measurements[path.stem()] = std::filesystem::last_write_time(path, ignored);
    std::vector<std::filesystem::file_time_type> times;
    std::ranges::copy(std::views::values(measurements), std::back_inserter(times));
    std::ranges::sort(times, std::greater());
    for (const auto& [name, time] : measurements)
        if (times.size() > LATER_ONES && time < times[LATER_ONES - 1])
            for (const bool isLight : {false, true})
                DeleteCopy(settings, folder / (name + SpectrumExtension(isLight)));
}

void PutOnList(CSettings settings, const std::filesystem::path& copy) {
    (void)settings.SetText(LIST_SECTION, copy.string(), "");
}

void TakeOffList(CSettings settings, const std::filesystem::path& copy) {
    (void)settings.DeleteValue(LIST_SECTION, copy.string());
}

std::map<std::filesystem::path, std::set<std::string>>
TakeListedCopies(CSettings settings, const std::function<bool(const std::filesystem::path&)>& isOpen) {
    const CSettings::CGroup group(settings);
    std::map<std::filesystem::path, std::set<std::string>> names;
    std::error_code ignored;
    const auto now = std::filesystem::file_time_type::clock::now();
    for (const std::filesystem::path copy : settings.ValueNames(LIST_SECTION)) {
        if (isOpen(copy))
            continue;
        TakeOffList(settings, copy);
        if (!FileExists(copy))
            continue;
        names[copy.parent_path()].insert(copy.stem());
        std::filesystem::last_write_time(copy, now, ignored); // however many there are, none is an old one yet
    }
    return names;
}
