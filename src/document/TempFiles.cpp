#include "document/TempFiles.h"

#include "common/Paths.h"
#include "common/UserSettings.h"
#include "document/WyvDoc.h"

#include <QDir>

#include <algorithm>

static constexpr const char* REPORT_EXTENSION = ".txt";
// The names of its values are the copies' paths, without an extension.
static constexpr const char* UNTOLD_SECTION = "Temp Files\\Untold";

TTempFilesSettings LoadTempFilesSettings(const CSettings& settings) {
    TTempFilesSettings files{.Directory = Get(settings, COPIES_FOLDER),
                             .Name = Get(settings, COPIES_NAME),
                             .SaveSpectrum = Get(settings, COPY_SPECTRA),
                             .SaveReport = Get(settings, COPY_REPORTS),
                             .SaveReportSpectrum = Get(settings, COPY_REPORTED_SPECTRA),
                             .AddTimestampToSpectrum = Get(settings, STAMP_SPECTRA),
                             .AddTimestampToReport = Get(settings, STAMP_REPORTS)};
    if (!files.Directory.is_absolute() || !CreateDirectoryPath(files.Directory))
        files.Directory = DataRoot();
    if (files.Name.empty())
        files.Name = COPIES_NAME.otherwise;
    return files;
}

TStatus SaveTempFilesSettings(CSettings settings, const TTempFilesSettings& files) {
    CSettings::CGroup group(settings);
    (void)settings.DeleteValue(COPIES_SECTION, "Create Files"); // of older versions
    (void)Set(settings, COPIES_FOLDER, files.Directory == DataRoot() ? "" : files.Directory);
    (void)Set(settings, COPIES_NAME, files.Name);
    (void)Set(settings, COPY_SPECTRA, files.SaveSpectrum);
    (void)Set(settings, COPY_REPORTS, files.SaveReport);
    (void)Set(settings, COPY_REPORTED_SPECTRA, files.SaveReportSpectrum);
    (void)Set(settings, STAMP_SPECTRA, files.AddTimestampToSpectrum);
    (void)Set(settings, STAMP_REPORTS, files.AddTimestampToReport);
    return group.End();
}

static std::filesystem::path MakeTempFileName(const TTempFilesSettings& files, const CWyvDoc* document,
                                              const char* extension, bool withTimestamp) {
    using namespace std::chrono;
    std::string name = files.Name;
    if (document && withTimestamp) {
        const TLocalTime time = document->GetSpectrumTime();
        const year_month_day date(floor<days>(time));
        const hh_mm_ss clock(time - floor<days>(time));
        name =
            SafeFormat("%s %04d-%02d-%02d %02d-%02d-%02d", name, int(date.year()), unsigned(date.month()),
                       unsigned(date.day()), clock.hours().count(), clock.minutes().count(), clock.seconds().count());
    }
    return files.Directory / (name + extension);
}

std::filesystem::path MakeSpectrumTempFileName(const TTempFilesSettings& files, const CWyvDoc* document, bool isLight) {
    return MakeTempFileName(files, document, SpectrumExtension(isLight), files.AddTimestampToSpectrum);
}

std::filesystem::path MakeReportTempFileName(const TTempFilesSettings& files, const CWyvDoc* document) {
    return MakeTempFileName(files, document, REPORT_EXTENSION, files.AddTimestampToReport);
}

// Both files of a measurement, whose path is given without an extension.
static void DeletePair(const std::filesystem::path& copy) {
    std::error_code ignored;
    for (const bool isLight : {false, true})
        std::filesystem::remove(copy.string() + SpectrumExtension(isLight), ignored);
}

static void DeleteSpectrumCopies(const TTempFilesSettings& files) {
    DeletePair(files.Directory / files.Name);
}

static void WriteSpectrumCopies(const TTempFilesSettings& files, const CWyvDoc& document, bool withTwin) {
    DeleteSpectrumCopies(files);
    const CWyvDoc* twin = document.GetTwin();
    const CWyvDoc* timeSource = twin && !twin->IsLight() ? twin : &document;
    // With a time stamp it stays, and may be the only file of its measurement.
    const EFlush flush = files.AddTimestampToSpectrum ? EFlush::Yes : EFlush::No;
    for (const CWyvDoc* copied : {&document, withTwin ? twin : nullptr})
        if (copied)
            (void)ReplaceWholeFile(MakeSpectrumTempFileName(files, timeSource, copied->IsLight()), copied->MakeCopy(),
                                   flush);
}

void SaveSpectrumCopiesAfterMeasurement(const TTempFilesSettings& files, const CWyvDoc& document, bool withTwin) {
    if (files.SaveSpectrum)
        WriteSpectrumCopies(files, document, withTwin);
}

void SaveSpectrumCopiesWithReport(const TTempFilesSettings& files, const CWyvDoc& document, bool withTwin) {
    if (files.SaveReportSpectrum)
        WriteSpectrumCopies(files, document, withTwin);
}

void DeleteTempFiles(const TTempFilesSettings& files) {
    DeleteSpectrumCopies(files);
    std::error_code ignored;
    std::filesystem::remove(MakeReportTempFileName(files, nullptr), ignored);
}

bool IsPairUnsaved(const CWyvDoc& document) {
    return std::ranges::any_of(document.WithTwin(),
                               [](const CWyvDoc* each) { return each->HasSpectrum() && each->IsModified(); });
}

static std::filesystem::path FreeCopyName(TTempFilesSettings files, const CWyvDoc& document) {
    files.AddTimestampToSpectrum = true;
    const std::string stamped = MakeSpectrumTempFileName(files, &document, false).stem().string();
    return files.Directory / FreeSpectrumName(files.Directory, stamped);
}

static TStatus WritePair(CSettings settings, const std::filesystem::path& copy, const CWyvDoc& document,
                         EFlush flush = EFlush::Yes) {
    TStatus status;
    for (const CWyvDoc* copied : document.WithTwin()) {
        if (!copied->HasSpectrum())
            continue;
        const TStatus saved =
            ReplaceWholeFile(copy.string() + SpectrumExtension(copied->IsLight()), copied->MakeCopy(), flush);
        status = status ? saved : status;
    }
    (void)settings.SetText(UNTOLD_SECTION, copy.string(), "");
    return status;
}

TStatus SaveUnsavedPair(const CSettings& settings, const CWyvDoc& document) {
    TTempFilesSettings files = LoadTempFilesSettings(settings);
    const TStatus saved = WritePair(settings, FreeCopyName(files, document), document);
    if (saved)
        return saved;
    for (const QString& folder : {QDir::homePath(), QDir::tempPath()}) {
        files.Directory = folder.toStdString();
        if (WritePair(settings, FreeCopyName(files, document), document))
            return {};
    }
    return saved;
}

static void DeleteOldestCopies(const CSettings& settings, const std::filesystem::path& folder) {
    static constexpr size_t MOST = 100;
    std::map<std::string, std::filesystem::file_time_type> times; // by the name that the files of a pair share
    std::error_code ignored;
    for (const std::filesystem::path& path : ListFiles(folder))
        if (HasSpectrumExtension(path, false) || HasSpectrumExtension(path, true))
            times[path.stem().string()] = std::filesystem::last_write_time(path, ignored);
    while (times.size() > MOST) {
        const auto oldest = std::ranges::min_element(times, {}, &decltype(times)::value_type::second);
        DeleteCopy(settings, folder / oldest->first);
        times.erase(oldest);
    }
}

TResult<std::filesystem::path> KeepCopy(const CSettings& settings, const CWyvDoc& document, EFlush flush,
                                        const std::filesystem::path& former) {
    if (std::ranges::none_of(document.WithTwin(), &CWyvDoc::HasHeldCounts) || !IsPairUnsaved(document))
        return std::filesystem::path();
    TTempFilesSettings files = LoadTempFilesSettings(settings);
    files.Directory /= "Replaced";
    if (const TStatus made = CreateDirectoryPath(files.Directory); !made)
        return made.Error();
    const std::filesystem::path copy = former.empty() ? FreeCopyName(files, document) : former;
    if (const TStatus saved = WritePair(settings, copy, document, flush); !saved)
        return saved.Error();
    DeleteOldestCopies(settings, files.Directory);
    return copy;
}

void DeleteCopy(CSettings settings, const std::filesystem::path& copy) {
    DeletePair(copy);
    (void)settings.DeleteValue(UNTOLD_SECTION, copy.string());
}

std::map<std::filesystem::path, int> TakeUntoldCopies(CSettings settings) {
    std::map<std::filesystem::path, int> counts;
    for (const std::filesystem::path copy : settings.ValueNames(UNTOLD_SECTION))
        if (FileExists(copy.string() + SpectrumExtension(false)) || FileExists(copy.string() + SpectrumExtension(true)))
            ++counts[copy.parent_path()];
    (void)settings.DeleteSection(UNTOLD_SECTION);
    return counts;
}
