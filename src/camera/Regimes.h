#pragma once

#include "device/DeviceRecords.h"
#include "profile/HardwareProfile.h"

class CProductSettings;

// The conditions under which a calibration switches the tube on. Positions count from 1.
struct TCalibrationRegime {
    EDeviceTask task = EDeviceTask::Main;
    int filter = 1;
    int collimator = 1;
    double voltage = 0; // kV
    double current = 0; // µA
};

// The strongest beam, to make a screen glow.
TCalibrationRegime MakeSpotRegime(const THardwareProfile& profile);
// A weak one, for counting.
TCalibrationRegime MakeDriveRegime(const THardwareProfile& profile);
// What the product measures with first.
TCalibrationRegime MakeProductRegime(const THardwareProfile& profile, const CProductSettings& product);

// The same with another collimator, and with its filter where the two share a changer.
TCalibrationRegime RegimeForCollimator(const THardwareProfile& profile, TCalibrationRegime regime, int collimator);

// The collimator through which the product measures first.
int ProductCollimator(const THardwareProfile& profile, const CProductSettings& product);
// The positions that have a collimator.
std::vector<int> ListCollimators(const THardwareProfile& profile);
// Like "#2 (1.5 mm)".
std::string FormatCollimatorName(const THardwareProfile& profile, int collimator);
