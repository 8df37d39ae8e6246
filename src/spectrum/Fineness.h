#pragma once

#include "spectrum/Spectrum.h"

#include <cstdint>
#include <span>

// Precious metals: fineness and the test for a plated surface.

// Fractions are rounded at `roundingDigits` decimals and cut to `digits` decimals in the result. A fraction just below
// a whole carat still counts as that carat.
double CaratsFromFraction(double fraction, int roundingDigits, int digits);
double MillesimalFromFraction(double fraction, int roundingDigits, int digits);

// The first of the descending standards that is not above the value; 0 when there is none.
double FirstStandardNotAbove(std::span<const double> standards, double value);

struct TGoldPlatingSettings {
    bool detect = true;
    double minInt = 25000;     // least intensity for a test, counts
    double veryPossible = 0.1; // limits of the estimate
    double possible = 0.06;
    double minConcForDirectPossible = 0.01; // a content above the one, up to the other, is possible without a test
    double maxConcForDirectPossible = 0.08;
    bool operator==(const TGoldPlatingSettings&) const = default;
};

enum class EPlating : int32_t { NotTested, Unlikely, Possible, VeryPossible };

struct TPlatingResult {
    double estimate = -1; // -1: not tested
    EPlating verdict = EPlating::NotTested;
};

// Compares how well the two L lines of gold or platinum fit: a thin layer weakens one against the other. The spectra
// are those of the element's fit: net counts, escape and sum peaks, and the lines of the model.
TPlatingResult PlatingTest(int32_t element, double concentration, double intensity, const TSpectrum& net,
                           const TSpectrum& artefacts, const TSpectrum& lines, const TGoldPlatingSettings& settings);
