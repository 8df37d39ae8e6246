#include "products/MeasuringConditions.h"

#include "spectrum/SpectrumOperations.h"

#include <algorithm>
#include <cmath>

static constexpr double SAME_VOLTAGE = 0.75; // kV
static constexpr double SAME_CURRENT = 0.02; // of the larger one
static constexpr double SAME_RATE = 0.25;    // likewise; a stabilised rate may be a tenth above or below its aim
static constexpr double SAME_RATE_THROUGH_OTHER_SPOT = 0.1;

TMeasuringConditions ConditionsOf(const TSpectrum& spectrum, std::string instrument) {
    const auto counts = static_cast<double>(GetTotalCounts(spectrum));
    return {.instrument = std::move(instrument),
            .voltage = spectrum.voltage,
            .current = spectrum.current,
            .countRate = spectrum.liveTime > 0 ? counts / spectrum.liveTime : 0,
            .filter = spectrum.filter,
            .collimator = spectrum.collimator};
}

static auto WithinShare(double share) {
    return [share](double a, double b) { return std::abs(a - b) <= share * std::max(a, b); };
}

template<class TValue, class TIsSame>
static bool SuitsNone(const TMeasuringConditions& measured, std::span<const TMeasuringConditions> ground,
                      TValue TMeasuringConditions::*value, TIsSame isSame) {
    const auto isKnown = [value](const TMeasuringConditions& each) { return each.*value > TValue(); };
    return isKnown(measured) && std::ranges::any_of(ground, isKnown) &&
           std::ranges::none_of(ground, [&](const TMeasuringConditions& each) {
               return isKnown(each) && isSame(each.*value, measured.*value);
           });
}

static bool HaveOneCurrent(std::span<const TMeasuringConditions> ground) {
    const auto [least, most] = std::ranges::minmax(ground, {}, &TMeasuringConditions::current);
    return WithinShare(SAME_CURRENT)(least.current, most.current);
}

std::vector<EMeasuringCondition> Differences(const TMeasuringConditions& measured,
                                             std::span<const TMeasuringConditions> ground, bool isRateStabilised) {
    using T = TMeasuringConditions;
    if (ground.empty())
        return {};
    if (SuitsNone(measured, ground, &T::instrument, std::equal_to()))
        return {EMeasuringCondition::Instrument}; // whose positions mean something else

    std::vector<EMeasuringCondition> differences;
    const auto check = [&](EMeasuringCondition condition, auto value, auto isSame) {
        if (SuitsNone(measured, ground, value, isSame))
            differences.push_back(condition);
    };
    check(EMeasuringCondition::Voltage, &T::voltage,
          [](double a, double b) { return std::abs(a - b) <= SAME_VOLTAGE; });
    check(EMeasuringCondition::Filter, &T::filter, std::equal_to());
    // At a stabilised rate the intensities follow it, with whatever spot, and each sample has a current of its own.
    const auto isOtherRate = [&](double share) {
        return SuitsNone(measured, ground, &T::countRate, WithinShare(share));
    };
    if (!isRateStabilised || isOtherRate(SAME_RATE_THROUGH_OTHER_SPOT))
        check(EMeasuringCondition::Collimator, &T::collimator, std::equal_to());
    if ((!isRateStabilised && HaveOneCurrent(ground)) || isOtherRate(SAME_RATE))
        check(EMeasuringCondition::Current, &T::current, WithinShare(SAME_CURRENT));
    return differences;
}
