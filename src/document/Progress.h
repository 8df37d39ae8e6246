#pragma once

#include "products/ProductSettings.h"
#include "spectrum/Spectrum.h"

#include <optional>
#include <string>

// How far a measurement has come by the stop rule of its product.
struct TProgress {
    double percent = 0;                       // at most 100
    bool isValid = true;                      // false without a stop rule, or without the real time that it goes by
    std::optional<int32_t> remainingTime = 0; // s; none while a rule about counts has none to judge by
    bool operator==(const TProgress&) const = default;
};

// The limits of a light-element measurement are a percentage of the product's. The live time counts only once the
// measurement has begun.
TProgress EvaluateStopRule(const TSpectrum& spectrum, bool hasBegun, ECondition condition,
                           const CProductSettings& settings);
// The same for a progress that the instrument has reported.
std::optional<int32_t> EstimateRemainingTime(double liveTime, double realTime, double percent, ECondition condition,
                                             const CProductSettings& settings);

// Of the highest channel.
uint32_t GetMaxCount(const TSpectrum& spectrum);

// "01:02:05"; parts of a second are dropped.
std::string FormatDuration(double seconds);
// "2 (Al 800 µm)" for position 2; empty for 0.
std::string FormatPosition(int position, std::string_view description);
