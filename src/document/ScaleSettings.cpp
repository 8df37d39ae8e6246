#include "document/ScaleSettings.h"

#include "platform/Text.h"

#include <algorithm>

static constexpr const char* SECTION = "Scale Properties";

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
    const auto by = static_cast<ERelativeScale>(settings.GetInt(SECTION, "Relative Scale", int32_t(Maximum)));
    return {.on = settings.GetInt(SECTION, "Scale Mode") != 0,
            .by = LiveTime <= by && by <= BackgroundRangeMean ? by : LiveTime,
            .range = ReadRange(settings, "Range From", "Range To"),
            .backgroundRange = ReadRange(settings, "Background Range From", "Background Range To")};
}
