#include "document/TempFiles.h"

#include "common/Paths.h"
#include "common/UserSettings.h"
#include "document/WyvDoc.h"

static constexpr const char* REPORT_EXTENSION = ".txt";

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

static void DeleteSpectrumCopies(const TTempFilesSettings& files) {
    std::error_code ignored;
    for (const bool isLight : {false, true})
        std::filesystem::remove(files.Directory / (files.Name + SpectrumExtension(isLight)), ignored);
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
