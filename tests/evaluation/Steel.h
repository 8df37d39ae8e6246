#pragma once

#include "support/TestSpectra.h"

constexpr const char* STEEL = "Fe 68 Cr 17 Ni 12 Mo 3";
constexpr int32_t CHROMIUM = 24;
constexpr int32_t IRON = 26;
constexpr int32_t NICKEL = 28;
constexpr int32_t MOLYBDENUM = 42;

// A minute of the simulated instrument on the steel, with the default calibration.
inline const TSpectrum& SteelSpectrum() {
    static const TSpectrum spectrum = SimulateMinute(UsualTubeSetting(), STEEL);
    return spectrum;
}
