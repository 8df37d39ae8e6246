#pragma once

#include "platform/Files.h"
#include "platform/Result.h"
#include "platform/Settings.h"

#include <filesystem>
#include <map>
#include <string>
#include <string_view>

class CWyvDoc;

// Copies of spectra and reports in a folder that other programs watch. No dialog edits these settings.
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

// Copies for the user, of a document and its twin together. No file is replaced: their name holds the time of the
// measurement and, where that is taken, a number. Each stays untold until the user has heard of it or ends the program,
// so that the next start can tell what a program that died has left.

// Whether either of the two holds a spectrum that is not saved.
bool IsPairUnsaved(const CWyvDoc& document);
// When the program must end and nobody can be asked. Into the folder of the settings; when that takes no more, into the
// user's own or the one for temporary files.
TStatus SaveUnsavedPair(const CSettings& settings, const CWyvDoc& document);
// After a measurement, and before another one takes the place of an unsaved one, in its document or only in the
// instrument. Into a folder "Replaced" below that of the settings, which keeps the latest hundred measurements. Gives
// the copy's path without an extension: an empty one for a document that is saved, or empty, and needs no copy. It
// takes the place of a former copy of the same measurement, which a failure leaves whole.
TResult<std::filesystem::path> KeepCopy(const CSettings& settings, const CWyvDoc& document, EFlush flush = EFlush::Yes,
                                        const std::filesystem::path& former = {});
void DeleteCopy(CSettings settings, const std::filesystem::path& copy);
// How many untold ones there are in each folder. From now on there are none.
std::map<std::filesystem::path, int> TakeUntoldCopies(CSettings settings);
