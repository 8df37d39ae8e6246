#pragma once

#include "camera/CalibrationArchive.h"
#include "camera/GeometryRig.h"

#include <stop_token>

// Where the beam of each collimator falls, from the spot that it makes glow on a fluorescent screen.

struct TSpotSettings {
    double edgeFraction = 0; // of the spot's brightness
    bool ignoresEdgeFlare = false;
};

// Also refuses a spot of less than 30 pixels.
TSpotDetection DetectXraySpot(CImageMatrix gray, const TSpotSettings& settings);

struct TSpotCalibration {
    enum class EState { None, Automatic, Manual };

    int collimator = 1; // from 1
    bool isSelected = true;
    EState state = EState::None;
    TSpotShape measured = {}; // pixels, as the sensor lies
    CImageData spotPicture = {};
    CImageData aimPicture = {};
};

struct TSpotCalibrationSet {
    explicit TSpotCalibrationSet(THardwareProfile uncalibrated);

    bool HasResults() const;
    TProfileCollimator& CollimatorOf(const TSpotCalibration& entry) {
        return *profile.collimators[entry.collimator - 1];
    }

    THardwareProfile profile;              // with the latest values
    std::vector<TSpotCalibration> entries; // one for each collimator
};

// Switches the tube on and measures the selected collimators, handling events meanwhile. After a failure or a stop the
// set is as it was.
std::optional<TGeometryFailure> RunSpotCalibration(TGeometryRig& rig, const TSpotSettings& settings,
                                                   TSpotCalibrationSet& set, const std::stop_token& stop);

TArchiveFiles MakeArchiveFiles(const TSpotCalibrationSet& set);
