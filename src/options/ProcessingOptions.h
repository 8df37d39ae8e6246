#pragma once

#include "options/PerCondition.h"
#include "products/SettingRecords.h"

// A measured spectrum that serves as background.
struct TCustomBackground {
    std::shared_ptr<const TSpectrum> spectrum; // null: none
    std::string name;
    bool isStored = false; // it is the one that was read from the product
};

// What is taken off the spectra of one condition.
struct TCorrectionOptions {
    EBgSubtract method = EBgSubtract::Detected;
    double detection = 0;
    TAltBackground alternative;
    TCustomBackground custom;
    TCustomBgNorm norm;
    TEscapeSumParams escapeSum; // in display units
};

struct TProcessingOptions {
    TPerCondition<TCorrectionOptions> corrections;
    double separationEnergy = 0; // keV
    bool adjustCalibration = false;
    bool processAfterAcquisition = false;
};

TProcessingOptions ReadProcessingOptions(const CProductSettings& settings);
// All but processAfterAcquisition, which has no bearing on intensities.
void StoreProcessingOptions(CProductSettings& settings, const TProcessingOptions& options);

bool IsCustomBgNormByEnergyWindow(ESpectrumNormalization kind);
