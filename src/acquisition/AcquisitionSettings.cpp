#include "acquisition/AcquisitionSettings.h"

#include "acquisition/Ids.h"
#include "common/UserSettings.h"
#include "document/CompareSpectrum.h"
#include "products/SettingRecords.h"
#include "products/TaskPlan.h"
#include "profile/ProfileAccess.h"

#include <algorithm>
#include <cmath>

TChannelSettings GetChannelSettings(const CSettings& settings, int channelCount) {
    const int count = std::clamp<int>(channelCount, 0, MAX_CHANNELS);
    return {.count = count,
            .lowCut = std::max(Get(settings, LOW_CUT_CHANNEL), 0),
            .highCut = std::max(Get(settings, HIGH_CUT_CHANNEL), 0)};
}

double LimitTubeCurrent(const CWorkplace& workplace, double voltage, double current) {
    const THardwareProfile& profile = workplace.GetCurrentProfile();
    const bool isHome = workplace.GetLaunchMode() == ELaunchMode::Home;
    current = std::max(current, GetProfileLimit(profile, EProfileLimit::LowestCurrent, isHome));
    if (profile.tub.maxI > 0)
        current = std::min(current, profile.tub.maxI);
    return LimitCurrentToTubePower(profile.tub, voltage, current);
}

std::optional<TStabilizationRequest> BuildStabilizationRequest(const CProductSettings& product, ECondition condition,
                                                               double voltage) {
    static constexpr double MINIMUM_RATE = 150; // counts/s
    static constexpr std::chrono::milliseconds TIME_LIMIT{7500};
    const auto stabilisation = ReadSettings<TStabilisation>(product, condition);
    if (!stabilisation.on)
        return std::nullopt;
    const TProfileTube& tube = product.Workplace().GetCurrentProfile().tub;
    const double lowerBound = stabilisation.minCountRate;
    const double upperBound = stabilisation.maxCountRate;
    return TStabilizationRequest{.minimumRate = MINIMUM_RATE,
                                 .lowerBound = lowerBound,
                                 .upperBound = upperBound,
                                 .target = (lowerBound + upperBound) / 2,
                                 .lowestCurrent = tube.minI,
                                 .highestCurrent = LimitCurrentToTubePower(tube, voltage, tube.maxI),
                                 .timeLimit = TIME_LIMIT};
}

std::optional<TMessageText> DescribeStabilization(EStabilizationOutcome outcome, double current, ELaunchMode mode) {
    struct TNotice {
        EStabilizationOutcome outcome;
        int text;
        bool isForMakerOnly = false;
    };
    using enum EStabilizationOutcome;
    static constexpr TNotice NOTICES[] = {
        {InvalidRequest, IDS_STABILIZATION_INVALID},
        {RateTooLow, IDS_RATE_TOO_LOW},
        {AtHighestCurrent, IDS_RATE_LOW_AT_HIGHEST_CURRENT, true},
        {AtLowestCurrent, IDS_RATE_HIGH_AT_LOWEST_CURRENT, true},
        {TimeLimit, IDS_STABILIZATION_TOO_SLOW},
        {FitFailed, IDS_STABILIZATION_NO_FIT},
    };
    for (const TNotice& notice : NOTICES)
        if (notice.outcome == outcome && (!notice.isForMakerOnly || mode == ELaunchMode::Home))
            return TMessageText{notice.text, {current}, EIcon::Information};
    return std::nullopt;
}

static std::optional<TMessageText> FindObstacle(const THardwareProfile& profile, ETaskType task,
                                                std::span<const int> filters, std::pair<double, double> voltages) {
    if (!IsTaskTypeSupported(profile, task))
        return TMessageText{IDS_TASK_NOT_SUPPORTED};
    if (!AreFilterIndicesPresent(profile, filters))
        return TMessageText{IDS_FILTER_NOT_FITTED};
    if (!AreVoltagesInTubeRange(profile, voltages.first, voltages.second))
        return TMessageText{IDS_VOLTAGE_OUT_OF_RANGE};
    return std::nullopt;
}

std::optional<TMessageText> FindStartObstacle(const CProductSettings& product) {
    const THardwareProfile& profile = product.Workplace().GetCurrentProfile();
    // The product may come from an instrument with more of them. No beam passes beside the last.
    const bool canLack = HasCollimatorChanger(profile) && !IsFilteringCollimatorChanger(profile) &&
                         LargestSpotCollimatorIndex(profile) >= 0;
    for (const ECondition condition : GetTaskConditions(product))
        if (canLack && !GetProfileCollimator(profile, ReadXrayConditions(product, condition).collimator + 1))
            return TMessageText{IDS_COLLIMATOR_NOT_FITTED};
    return FindObstacle(profile, product.GetEnum<ETaskType>(ESetting::TaskType), GetTaskFilters(product),
                        GetTaskVoltages(product));
}

std::optional<TMessageText> FindContinueObstacle(const THardwareProfile& profile, const TSpectrum& spectrum) {
    const int filter[] = {spectrum.filter - 1};
    return FindObstacle(profile, spectrum.task == SPECTRUM_TASK_LIGHT ? TASK_LIGHT : TASK_MAIN, filter,
                        {spectrum.voltage, spectrum.voltage});
}
