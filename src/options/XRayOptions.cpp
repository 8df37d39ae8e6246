#include "options/XRayOptions.h"

#include "common/FindBy.h"
#include "common/Numbers.h"
#include "document/FilterText.h"
#include "options/Ids.h"
#include "platform/Resources.h"
#include "profile/ProfileAccess.h"
#include "profile/ProfileTexts.h"

static constexpr double CENTRE_STEP = 50;
static constexpr double TOLERANCE_STEP = 0.5;
static constexpr double USUAL_TOLERANCE = 10;
static constexpr size_t FILTER_TEXT_LIMIT = 31;

TCountRateTarget GetCountRateTarget(const TStabilisation& stabilisation) {
    const double lowest = stabilisation.minCountRate;
    const double highest = stabilisation.maxCountRate;
    const double middle = (lowest + highest) / 2;
    const double tolerance = middle == 0 || lowest == highest ? USUAL_TOLERANCE : 100 * (highest - middle) / middle;
    return {RoundToStep(middle, CENTRE_STEP), RoundToStep(tolerance, TOLERANCE_STEP)};
}

static TStabilisation StabilisationToStore(const TTubeOptions& tube) {
    if (tube.target == GetCountRateTarget(tube.stabilisation))
        return tube.stabilisation;
    // Dividing last keeps whole results exact, so that dropping the fraction takes nothing off them.
    const auto rate = [&](double percent) { return RoundToNearestInt(std::trunc(tube.target.centre * percent / 100)); };
    return {tube.stabilisation.on, rate(100 - tube.target.tolerance), rate(100 + tube.target.tolerance)};
}

static bool IsOffered(const std::vector<TKeyedText>& choices, int32_t position) {
    return FindBy(choices, &TKeyedText::key, position);
}

TXRayOptions ReadXRayOptions(const CProductSettings& settings) {
    const auto read = [&](ECondition condition) {
        const auto stabilisation = ReadSettings<TStabilisation>(settings, condition);
        return TTubeOptions{.voltage = settings.GetReal(ESetting::Voltage, condition),
                            .current = settings.GetReal(ESetting::Current, condition),
                            .filter = settings.GetInt(ESetting::Filter, condition),
                            .collimator = settings.GetInt(ESetting::Collimator, condition),
                            .stabilisation = stabilisation,
                            .target = GetCountRateTarget(stabilisation)};
    };
    return {.controlEnable = settings.GetFlag(ESetting::ControlEnable),
            .task = settings.GetEnum<ETaskType>(ESetting::TaskType),
            .tube = {read(ECondition::Main), read(ECondition::Light)}};
}

void StoreXRayOptions(CProductSettings& settings, const TXRayOptions& options) {
    settings.Update(ESetting::TaskType, options.task);
    settings.Update(ESetting::ControlEnable, options.controlEnable);
    for (const ECondition condition : BOTH_CONDITIONS) {
        const TTubeOptions& tube = options.tube[condition];
        WriteSettings(settings, StabilisationToStore(tube), condition);
        settings.Update(ESetting::Current, tube.current, condition);
        settings.Update(ESetting::Voltage, tube.voltage, condition);
        if (IsOffered(GetFilterChoices(settings.GetProfile(), condition), tube.filter))
            settings.Update(ESetting::Filter, tube.filter, condition);
        if (IsOffered(GetCollimatorChoices(settings.GetProfile(), condition), tube.collimator))
            settings.Update(ESetting::Collimator, tube.collimator, condition);
    }
}

bool IsLightConditionAvailable(const THardwareProfile& profile) {
    return IsTaskTypeSupported(profile, TASK_LIGHT);
}

static bool IsAvailable(const THardwareProfile& profile, ECondition condition) {
    return condition == ECondition::Main || IsLightConditionAvailable(profile);
}

std::vector<TKeyedText> GetFilterChoices(const THardwareProfile& profile, ECondition condition) {
    const int32_t fixedPosition = condition == ECondition::Main ? 0 : 1;
    std::vector<TKeyedText> choices;
    for (int32_t position = 0; position < PROFILE_SLOTS && IsAvailable(profile, condition); position++) {
        if (!profile.filters[position] || (!profile.fltChoose && position != fixedPosition))
            continue;
        const std::string text = CutText(FormatProfileFilterText(profile, position + 1, true), FILTER_TEXT_LIMIT);
        choices.push_back({position, SafeFormat(LoadText(IDS_FILTER_CHOICE), position + 1, text)});
    }
    return choices;
}

std::vector<TKeyedText> GetCollimatorChoices(const THardwareProfile& profile, ECondition condition) {
    const std::vector<TKeyedText> filters = GetFilterChoices(profile, condition);
    std::vector<TKeyedText> choices;
    for (int32_t position = 0; position < PROFILE_SLOTS && IsAvailable(profile, condition); position++) {
        const std::optional<TProfileCollimator>& collimator = profile.collimators[position];
        if (!collimator || (IsFilteringCollimatorChanger(profile) && !IsOffered(filters, position)))
            continue;
        choices.push_back(
            {position, SafeFormat(LoadText(IDS_COLLIMATOR_CHOICE), position + 1, GetCollimatorLabel(*collimator))});
    }
    return choices;
}

std::optional<EXRayValue> CorrectForProfile(TXRayOptions& options, const THardwareProfile& profile) {
    std::optional<EXRayValue> first;
    const auto note = [&](EXRayValue value) { first = std::min(value, first.value_or(value)); };
    const auto choose = [&](int32_t& position, const std::vector<TKeyedText>& choices, int32_t usual,
                            EXRayValue value) {
        if (!IsOffered(choices, position) && IsOffered(choices, usual)) {
            position = usual;
            note(value);
        }
    };

    if (!IsTaskTypeSupported(profile, options.task)) {
        options.task = TASK_MAIN;
        note(EXRayValue::Task);
    }
    for (const ECondition condition : BOTH_CONDITIONS) {
        const bool isLight = condition == ECondition::Light;
        const std::vector<TKeyedText> filters = GetFilterChoices(profile, condition);
        const std::vector<TKeyedText> collimators = GetCollimatorChoices(profile, condition);
        TTubeOptions& tube = options.tube[condition];
        choose(tube.filter, filters, DefaultFilterIndex(profile, isLight),
               isLight ? EXRayValue::LightFilter : EXRayValue::Filter);
        if (IsFilteringCollimatorChanger(profile))
            tube.collimator = tube.filter;
        else
            choose(tube.collimator, collimators, LargestSpotCollimatorIndex(profile),
                   isLight ? EXRayValue::LightCollimator : EXRayValue::Collimator);
        if (tube.voltage > GetProfileLimit(profile, EProfileLimit::HighestVoltage)) {
            tube.voltage = GetProfileLimit(profile, isLight ? EProfileLimit::LightVoltage : EProfileLimit::Voltage);
            note(isLight ? EXRayValue::LightVoltage : EXRayValue::Voltage);
        }
    }
    return first;
}
