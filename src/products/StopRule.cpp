#include "products/StopRule.h"

#include "common/Numbers.h"
#include "spectrum/SpectrumOperations.h"

#include <algorithm>
#include <cmath>

static ESetting LimitOf(EStopCondition condition) {
    switch (condition) {
    case EStopCondition::LiveTime:
        return ESetting::LiveTime;
    case EStopCondition::RealTime:
        return ESetting::RealTime;
    case EStopCondition::MaxCount:
        return ESetting::MaxCount;
    case EStopCondition::WindowCounts:
        return ESetting::WindowCounts;
    }
    return ESetting::LiveTime;
}

TStopRule BuildStopRule(const CProductSettings& product, ECondition condition, const TSpectrum& spectrum) {
    if (!product.GetFlag(ESetting::AutoStop))
        return NO_STOP_RULE;
    const double percentage = condition == ECondition::Light ? product.GetReal(ESetting::LightPercentage) : 100;
    const auto stop = product.GetEnum<EStopCondition>(ESetting::StopCondition);
    return {.condition = stop,
            .limit = std::trunc(product.GetInt(LimitOf(stop)) * percentage / 100),
            .window =
                ChannelsBetweenEnergies(product.GetReal(ESetting::WindowFrom), product.GetReal(ESetting::WindowTo),
                                        spectrum.calibration.energy, spectrum.ChannelCount(), 0.5)};
}

static double SumWindow(std::span<const uint32_t> counts, TChannelRange window) {
    window.to = std::min(window.to, static_cast<int>(counts.size()));
    return window.IsEmpty() ? 0 : static_cast<double>(SumCounts(counts.subspan(window.from, window.to - window.from)));
}

TProgress JudgeStopRule(const TStopRule& rule, double liveTime, double realTime, std::span<const uint32_t> counts) {
    double reached = rule.limit;
    std::optional<double> timeLeft; // where it follows from the limit itself
    switch (rule.condition) {
    case EStopCondition::LiveTime:
        reached = liveTime;
        timeLeft = rule.limit - liveTime;
        break;
    case EStopCondition::RealTime:
        reached = realTime;
        timeLeft = rule.limit - realTime;
        break;
    case EStopCondition::MaxCount:
        reached = counts.empty() ? 0 : std::ranges::max(counts);
        break;
    case EStopCondition::WindowCounts:
        reached = SumWindow(counts, rule.window);
        break;
    }
    if (std::isinf(rule.limit) || (rule.condition == EStopCondition::RealTime && realTime < 0))
        return {.isValid = false};
    // Written so that a limit that is no number stops the tube.
    const double percent = reached < rule.limit ? std::max(100 * reached / rule.limit, 0.0) : 100;
    if (!timeLeft && percent > 0)
        timeLeft = (100 - percent) * liveTime / percent;
    return {.percent = percent,
            .remainingTime = timeLeft ? std::optional(std::max(RoundToLong(*timeLeft), 0)) : std::nullopt};
}
