#pragma once

#include "xraydata/XRayDataSet.h"

#include <cstdint>
#include <span>
#include <vector>

// What a quantification in mode Sensitivities found for one element of one standard sample.
struct TCoefficientFitEntry {
    int32_t sample = 0;
    int32_t atomicNumber = 0;
    double concentration = 0;    // certified, as a mass fraction
    double calibrationRatio = 0; // corrected intensity per unit of excitation
    double sensitivity = 0;      // the one that was used
};

struct TCoefficientFitTable {
    std::vector<TCoefficientFitEntry> entries;
    int32_t sample = 0;

    void NextSample() { ++sample; }
    void AddEntry(int32_t atomicNumber, double concentration, double calibrationRatio, double sensitivity) {
        entries.push_back({sample, atomicNumber, concentration, calibrationRatio, sensitivity});
    }
};

// The concentration coefficients with which the normalised intensities of all samples come nearest to the certified
// concentrations, by atomic number. Fixed elements keep what they have. An element that the samples say nothing about
// has no row.
std::vector<TXRayElement> FitConcentrationCoefficients(const TCoefficientFitTable& table,
                                                       std::span<const int32_t> fixedElements);
