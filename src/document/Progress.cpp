#include "document/Progress.h"

#include "common/Numbers.h"
#include "document/CompareSpectrum.h"
#include "platform/Text.h"
#include "spectrum/SpectrumOperations.h"

// Times and percentages below this count as 0.
static constexpr double NEXT_TO_NOTHING = 1e-8;

// A limit of 0 is reached at once.
static double PercentOf(double reached, double limit) {
    const double percent = limit > 0 ? 100 * reached / limit : 100;
    return percent > 0 ? std::min(percent, 100.0) : 0;
}

static int32_t WholeSeconds(double seconds) {
    return std::max(RoundToLong(seconds), 0);
}

// A product without a stop condition goes by the live time.
static EStopCondition GetStopCondition(const CProductSettings& settings) {
    const auto condition = settings.GetEnum<EStopCondition>(ESetting::StopCondition);
    return condition == EStopCondition::None ? EStopCondition::LiveTime : condition;
}

static double SumWindow(const TSpectrum& spectrum, const CProductSettings& settings) {
    const TChannelRange window =
        ChannelsBetweenEnergies(settings.GetReal(ESetting::WindowFrom), settings.GetReal(ESetting::WindowTo),
                                spectrum.calibration.energy, spectrum.ChannelCount(), 0.5);
    if (window.IsEmpty())
        return 0;
    return static_cast<double>(SumCounts(spectrum.Counts().subspan(window.from, window.to - window.from)));
}

static double ShareOf(ECondition condition, const CProductSettings& settings) {
    return condition == ECondition::Light ? settings.GetReal(ESetting::LightPercentage) / 100 : 1;
}

std::optional<int32_t> EstimateRemainingTime(double liveTime, double realTime, double percent, ECondition condition,
                                             const CProductSettings& settings) {
    const double share = ShareOf(condition, settings);
    switch (GetStopCondition(settings)) {
    case EStopCondition::LiveTime:
        return WholeSeconds(share * settings.GetInt(ESetting::Timer1) - liveTime);
    case EStopCondition::RealTime:
        return WholeSeconds(share * settings.GetInt(ESetting::Timer2) - realTime);
    default:
        if (percent <= NEXT_TO_NOTHING)
            return std::nullopt;
        return WholeSeconds((100 - percent) * liveTime / percent);
    }
}

TProgress EvaluateStopRule(const TSpectrum& spectrum, bool hasBegun, ECondition condition,
                           const CProductSettings& settings) {
    if (!settings.GetFlag(ESetting::AutoStop))
        return {.isValid = false};
    const double share = ShareOf(condition, settings);
    if (share == 0)
        return {.percent = 100};
    const double liveTime = hasBegun ? spectrum.liveTime : 0;
    const auto progress = [&](double reached, ESetting limit) -> TProgress {
        const double percent = PercentOf(reached, share * settings.GetInt(limit));
        return {.percent = percent,
                .remainingTime = EstimateRemainingTime(liveTime, spectrum.realTime, percent, condition, settings)};
    };

    switch (GetStopCondition(settings)) {
    case EStopCondition::RealTime:
        return spectrum.realTime < 0 ? TProgress{.isValid = false} : progress(spectrum.realTime, ESetting::Timer2);
    case EStopCondition::MaxCount:
        return progress(GetMaxCount(spectrum), ESetting::MaxCount);
    case EStopCondition::WindowCounts:
        return progress(SumWindow(spectrum, settings), ESetting::WindowCounts);
    default:
        return progress(liveTime, ESetting::Timer1);
    }
}

uint32_t GetMaxCount(const TSpectrum& spectrum) {
    return spectrum.Counts().empty() ? 0 : std::ranges::max(spectrum.Counts());
}

std::string FormatDuration(double seconds) {
    const int32_t whole = BoundedIndex(seconds, INT32_MAX);
    return SafeFormat("%02d:%02d:%02d", whole / 3600, whole / 60 % 60, whole % 60);
}

std::string FormatPosition(int position, std::string_view description) {
    if (position == 0)
        return {};
    return description.empty() ? std::to_string(position) : SafeFormat("%d (%s)", position, description);
}
