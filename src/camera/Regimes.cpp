#include "camera/Regimes.h"

#include "platform/Text.h"
#include "products/ProductSettings.h"
#include "products/TaskPlan.h"
#include "profile/ProfileAccess.h"
#include "profile/ProfileLimits.h"

#include <algorithm>

constexpr int NO_ELEMENT = 0;
constexpr int ALUMINIUM = 13;
constexpr int TITANIUM = 22;

// The first filter of the first of these main elements that one has.
static int FindFilterPosition(const THardwareProfile& profile, std::initializer_list<int> elements) {
    for (const int element : elements) {
        for (int position = 1; position <= PROFILE_SLOTS; ++position) {
            const TProfileFilter* filter = GetProfileFilter(profile, position);
            if (filter && (IsProfileFilterEmpty(*filter) ? NO_ELEMENT : filter->maAt) == element)
                return position;
        }
    }
    return 1;
}

static TCalibrationRegime MakeRegime(const THardwareProfile& profile, bool isLight, int filter, double voltage,
                                     double current) {
    return {isLight ? EDeviceTask::LightElements : EDeviceTask::Main, filter,
            FilterToChangerPosition(profile, filter).value_or(1), voltage,
            LimitCurrentToTubePower(profile.tub, voltage, current)};
}

TCalibrationRegime MakeSpotRegime(const THardwareProfile& profile) {
    return MakeRegime(profile, GetProfileTask(profile, 2) != nullptr,
                      FindFilterPosition(profile, {NO_ELEMENT, ALUMINIUM, TITANIUM}), profile.tub.maxU,
                      profile.tub.maxI);
}

TCalibrationRegime MakeDriveRegime(const THardwareProfile& profile) {
    constexpr double VOLTAGE = 35;
    return MakeRegime(profile, false, FindFilterPosition(profile, {ALUMINIUM, TITANIUM}), VOLTAGE,
                      GetProfileLimit(profile, EProfileLimit::Current));
}

static int PositionOf(const CProductSettings& product, ESetting index) {
    return std::min(product.GetInt(index, GetFirstCondition(product)), PROFILE_SLOTS) + 1;
}

TCalibrationRegime MakeProductRegime(const THardwareProfile& profile, const CProductSettings& product) {
    const ECondition condition = GetFirstCondition(product);
    return MakeRegime(profile, condition == ECondition::Light, PositionOf(product, ESetting::Filter),
                      product.GetReal(ESetting::Voltage, condition), product.GetReal(ESetting::Current, condition));
}

TCalibrationRegime RegimeForCollimator(const THardwareProfile& profile, TCalibrationRegime regime, int collimator) {
    regime.collimator = collimator;
    regime.filter = CollimatorToChangerPosition(profile, collimator).value_or(regime.filter);
    return regime;
}

int ProductCollimator(const THardwareProfile& profile, const CProductSettings& product) {
    if (IsFilteringCollimatorChanger(profile))
        return PositionOf(product, ESetting::Filter);
    return HasCollimatorChanger(profile) ? PositionOf(product, ESetting::Collimator) : 1;
}

std::vector<int> ListCollimators(const THardwareProfile& profile) {
    std::vector<int> positions;
    for (int position = 1; position <= PROFILE_SLOTS; ++position) {
        if (GetProfileCollimator(profile, position))
            positions.push_back(position);
    }
    return positions;
}

std::string FormatCollimatorName(const THardwareProfile& profile, int collimator) {
    const TProfileCollimator* entry = GetProfileCollimator(profile, collimator);
    return SafeFormat("#%d (%.1f mm)", collimator, entry ? entry->holeDiam : 0.0);
}
