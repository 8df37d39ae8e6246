#pragma once

#include "products/SettingRecords.h"

#include <array>
#include <filesystem>

// The settings of a product that a processing run needs, read once for each run. Energies are in keV.

// In place of a file: the data of the product's reference database.
constexpr const char* ACTIVE_DATABASE = "activemdb:";

// For one of the two conditions.
struct TProcessingConditionSettings {
    TEscapeSumParams escapeSum;
    std::filesystem::path xrayDataSource = ACTIVE_DATABASE; // empty: spectra of this condition cannot be processed
    std::filesystem::path elementParametersFile;            // changes the data set's elements; may be empty
    double backgroundDetection = 2.2;
    TAltBackground altBackground;
    TElementList calibrationElements; // that may adjust the calibration; empty: all
    bool operator==(const TProcessingConditionSettings&) const = default;
};

struct TProcessingSettings {
    bool adjustCalibration = false;
    double separationEnergy = 4.5; // elements with lower lines are measured under the light conditions
    TPeakSearchParams peakSearch;
    TDirectEscapeZone directEscapeZone;
    TAssocSettings associations;
    double leMinFraction = -1; // of light elements; below 0: what suits the instrument
    TGoldPlatingSettings goldPlating;
    TElementList automaticElements; // empty: the usual ones
    std::vector<TElementValue> spuriousIntensities;
    TBaroCorrection baroCorrection;
    TAcidEtchCorrections acidEtch;
    std::array<TProcessingConditionSettings, 2> conditions;
    bool operator==(const TProcessingSettings&) const = default;

    const TProcessingConditionSettings& For(ECondition condition) const {
        return conditions[static_cast<size_t>(condition)];
    }
};

TProcessingSettings ReadProcessingSettings(const CProductSettings& settings);
// All but the X-ray data source and the file of element parameters, which no product keeps.
void WriteProcessingSettings(CProductSettings& settings, const TProcessingSettings& processing);
