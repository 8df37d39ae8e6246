#pragma once

#include "common/Elements.h"
#include "quantification/EnergyCalibration.h"
#include "spectrum/SpectrumCorrections.h"

#include <cstdint>
#include <span>

// The detector's escape and sum parameters, from the spectrum of a sample of known composition. They hold only when the
// status is Succeeded.
struct TEscapeSumFit {
    ECalibrationStatus status = ECalibrationStatus::NotPerformed;
    TEscapeSumParams params;
    bool hasSumPeaks = false; // without them their offset is unknown, and stays 0
};

// The artefacts of the reference element's lines are compared; the composition is in mass fractions.
TEscapeSumFit FitEscapeAndSumCoefficients(const TSpectrum& spectrum, double stripFactor, const TXRayDataSet& dataSet,
                                          std::span<const TElementValue> composition, int32_t referenceElement);

// From a stainless steel with molybdenum, by its iron lines.
TEscapeSumFit FitEscapeAndSumForIron(const TSpectrum& spectrum, double stripFactor, const TXRayDataSet& dataSet);

// Succeeded, or the first parameter that no detector has.
ECalibrationStatus CheckEscapeSumParams(const TEscapeSumParams& params);
