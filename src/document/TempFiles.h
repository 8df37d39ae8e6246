#pragma once

#include "platform/Result.h"
#include "platform/Settings.h"

#include <filesystem>
#include <string>

class CWyvDoc;

// Copies of spectra and reports, in a folder that other programs watch. No dialog edits these settings.
struct TTempFilesSettings {
    std::filesystem::path Directory;
    std::string Name;
    bool SaveSpectrum = false;       // after each measurement
    bool SaveReport = false;         // its text, when a report is made
    bool SaveReportSpectrum = false; // when a report is made
    bool AddTimestampToSpectrum = false;
    bool AddTimestampToReport = false;
};

// Makes the folder; the data root stands in for one that cannot be made.
TTempFilesSettings LoadTempFilesSettings(const CSettings& settings);
TStatus SaveTempFilesSettings(CSettings settings, const TTempFilesSettings& files);

// Without a document the name has no time stamp.
std::filesystem::path MakeSpectrumTempFileName(const TTempFilesSettings& files, const CWyvDoc* document, bool isLight);
std::filesystem::path MakeReportTempFileName(const TTempFilesSettings& files, const CWyvDoc* document);

// Each writes only when its setting is on. A copy that cannot be written is skipped, so that a run goes on.
void SaveSpectrumCopiesAfterMeasurement(const TTempFilesSettings& files, const CWyvDoc& document, bool withTwin = true);
void SaveSpectrumCopiesWithReport(const TTempFilesSettings& files, const CWyvDoc& document, bool withTwin = true);
// When the program ends. Copies with a time stamp stay.
void DeleteTempFiles(const TTempFilesSettings& files);
