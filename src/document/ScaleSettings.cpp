#include "document/ScaleSettings.h"

#include "common/UserSettings.h"

#include <algorithm>

static double ReadEnergy(const CSettings& settings, const TUserSetting<std::string>& row) {
    return std::clamp(LeadingNumber(Get(settings, row)), 0.0, TScaleRange::SCALE_ENERGY_LIMIT);
}

TScaleSettings ReadScaleSettings(const CSettings& settings) {
    using enum ERelativeScale;
    const ERelativeScale by = Get(settings, SCALE_BY);
    return {
        .on = Get(settings, SCALE_ON),
        .by = LiveTime <= by && by <= BackgroundRangeMean ? by : LiveTime,
        .range = {ReadEnergy(settings, SCALE_FROM), ReadEnergy(settings, SCALE_TO)},
        .backgroundRange = {ReadEnergy(settings, SCALE_BACKGROUND_FROM), ReadEnergy(settings, SCALE_BACKGROUND_TO)}};
}

TStatus WriteScaleSettings(CSettings& settings, const TScaleSettings& scale) {
    CSettings::CGroup group(settings);
    (void)Set(settings, SCALE_FROM, SafeFormat("%f", scale.range.from));
    (void)Set(settings, SCALE_TO, SafeFormat("%f", scale.range.to));
    (void)Set(settings, SCALE_BACKGROUND_FROM, SafeFormat("%f", scale.backgroundRange.from));
    (void)Set(settings, SCALE_BACKGROUND_TO, SafeFormat("%f", scale.backgroundRange.to));
    (void)Set(settings, SCALE_BY, scale.by);
    (void)Set(settings, SCALE_ON, scale.on);
    return group.End();
}
