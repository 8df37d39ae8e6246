#pragma once

#include "platform/Settings.h"
#include "profile/HardwareProfile.h"
#include "results/ImageData.h"

// What the calibrations remember from one run of the program to the next, and the folder that keeps their results.

struct TCalibrationArchive {
    std::filesystem::path folder;
    bool isAutomatic = true;
    std::filesystem::path automaticRoot;
};

TCalibrationArchive LoadCalibrationArchive(const CSettings& settings);
void SaveCalibrationArchive(CSettings& settings, const TCalibrationArchive& archive);

// Each instrument has its own: ROOT/K/K123/Settings. Handheld analysers have a further level for their series.
std::filesystem::path AutomaticArchiveFolder(const std::filesystem::path& root, const THardwareProfile& profile);

struct TArchiveFile {
    std::string name;
    std::string bytes; // none: they could not be made
};
using TArchiveFiles = std::vector<TArchiveFile>;

// Their names begin with the instrument's serial number.
TArchiveFile ProfileArchiveFile(const THardwareProfile& profile);
TArchiveFile PictureArchiveFile(const THardwareProfile& profile, std::string_view kind, const CImageData& picture);
TArchiveFile TextArchiveFile(const THardwareProfile& profile, std::string_view kind, std::string_view text);

// The lines on the view's size and orientation that both calibrations of the camera write.
std::string FormatCameraInfo(const TProfileCamera& camera);
