#pragma once

#include "products/ProductSettings.h"

#include <limits>
#include <optional>
#include <span>

// When a measurement ends by itself. The instrument's thread switches the tube off by it, and the progress that users
// see goes by the same.
struct TStopRule {
    EStopCondition condition = EStopCondition::LiveTime;
    double limit = 0;     // s or counts; 0 is reached at once
    TChannelRange window; // of WindowCounts
};

constexpr TStopRule NO_STOP_RULE{.limit = std::numeric_limits<double>::infinity()};

// The limits of a light-element measurement are a percentage of the product's. The window lies on the spectrum's energy
// scale.
TStopRule BuildStopRule(const CProductSettings& product, ECondition condition, const TSpectrum& spectrum);

struct TProgress {
    double percent = 0;                       // 100: the measurement is over
    bool isValid = true;                      // false without a stop rule, or without the real time that it goes by
    std::optional<int32_t> remainingTime = 0; // s; none while a rule about counts has none to judge by
    bool operator==(const TProgress&) const = default;
};

TProgress JudgeStopRule(const TStopRule& rule, double liveTime, double realTime, std::span<const uint32_t> counts);
