#pragma once

#include "spectrum/Spectrum.h"

#include <span>
#include <string>
#include <vector>

// Under what a spectrum was measured. A number that is not above 0 and an empty text mean that it is not known.
struct TMeasuringConditions {
    std::string instrument; // its serial number
    double voltage = 0;     // of the tube, kV
    double current = 0;     // of the tube, µA
    double countRate = 0;   // 1/s
    uint8_t filter = 0;     // its position, counted from 1
    uint8_t collimator = 0; // likewise
    bool operator==(const TMeasuringConditions&) const = default;
};

TMeasuringConditions ConditionsOf(const TSpectrum& spectrum, std::string instrument);

enum class EMeasuringCondition { Instrument, Voltage, Filter, Collimator, Current };

// What a measurement has in common with none of those that its result rests on. What is not known is no difference.
// Where the count rate is stabilised, another collimator or current is one only together with another rate.
std::vector<EMeasuringCondition> Differences(const TMeasuringConditions& measured,
                                             std::span<const TMeasuringConditions> ground, bool isRateStabilised);
