#include "document/ScaleSettings.h"

#include "document/ScaleSettingsWriter.h"
#include "platform/Text.h"

#include <algorithm>

static constexpr const char* SECTION = "Scale Properties";
static constexpr const char* MODE = "Scale Mode";
static constexpr const char* KIND = "Relative Scale";
static constexpr const char* RANGE_FROM = "Range From";
static constexpr const char* RANGE_TO = "Range To";
static constexpr const char* BACKGROUND_FROM = "Background Range From";
static constexpr const char* BACKGROUND_TO = "Background Range To";

static double ReadEnergy(const CSettings& settings, const char* name, double otherwise) {
    const std::optional<std::string> text = settings.FindText(SECTION, name);
    return text ? std::clamp(LeadingNumber(*text), 0.0, TScaleRange::SCALE_ENERGY_LIMIT) : otherwise;
}

static TScaleRange ReadRange(const CSettings& settings, const char* from, const char* to) {
    const TScaleRange whole;
    return {ReadEnergy(settings, from, whole.from), ReadEnergy(settings, to, whole.to)};
}

TScaleSettings ReadScaleSettings(const CSettings& settings) {
    using enum ERelativeScale;
    const auto by = static_cast<ERelativeScale>(settings.GetInt(SECTION, KIND, int32_t(Maximum)));
    return {.on = settings.GetInt(SECTION, MODE) != 0,
            .by = LiveTime <= by && by <= BackgroundRangeMean ? by : LiveTime,
            .range = ReadRange(settings, RANGE_FROM, RANGE_TO),
            .backgroundRange = ReadRange(settings, BACKGROUND_FROM, BACKGROUND_TO)};
}

TStatus WriteScaleSettings(CSettings& settings, const TScaleSettings& scale) {
    for (const auto& [name, energy] :
         {std::pair(RANGE_FROM, scale.range.from), std::pair(RANGE_TO, scale.range.to),
          std::pair(BACKGROUND_FROM, scale.backgroundRange.from), std::pair(BACKGROUND_TO, scale.backgroundRange.to)})
        if (TStatus written = settings.SetText(SECTION, name, SafeFormat("%f", energy)); !written)
            return written;
    const TStatus written = settings.SetInt(SECTION, KIND, static_cast<int32_t>(scale.by));
    return written ? settings.SetInt(SECTION, MODE, scale.on) : written;
}
