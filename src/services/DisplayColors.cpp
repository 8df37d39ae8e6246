#include "services/DisplayColors.h"

#include "common/Colors.h"

namespace {

constexpr const char* SECTION = "Colors";

struct TColorSetting {
    const char* name;
    int32_t otherwise; // 0x00BBGGRR
};

constexpr std::array<TColorSetting, DISPLAY_COLOR_COUNT> COLOR_SETTINGS = {{
    {"BackGround", 0x800000},
    {"InactiveBack", 0x8B8368},
    {"DisabledBack", 0x7C5858},
    {"Spe\u0441trum", 0x00FFFF}, // stored settings have this name with a Cyrillic letter
    {"Histogram", 0xFF00FF},
    {"Pointer", 0x00FF00},
    {"KLMPointer", 0xFFFFFF},
    {"Text", 0xFFFFFF},
    {"Grid", 0x808080},
    {"PTSelected", 0x5BADFF},
}};

} // namespace

TDisplayColors DefaultDisplayColors() {
    TDisplayColors colors;
    for (size_t i = 0; i < DISPLAY_COLOR_COUNT; i++)
        colors.all[i] = ColorFromNumber(COLOR_SETTINGS[i].otherwise);
    return colors;
}

TDisplayColors ReadDisplayColors(const CSettings& settings) {
    TDisplayColors colors;
    for (size_t i = 0; i < DISPLAY_COLOR_COUNT; i++)
        colors.all[i] = ColorFromNumber(settings.GetInt(SECTION, COLOR_SETTINGS[i].name, COLOR_SETTINGS[i].otherwise));
    return colors;
}

TStatus WriteDisplayColors(CSettings& settings, const TDisplayColors& colors) {
    CSettings::CGroup group(settings);
    for (size_t i = 0; i < DISPLAY_COLOR_COUNT; i++)
        if (const TStatus set = settings.SetInt(SECTION, COLOR_SETTINGS[i].name, NumberOfColor(colors.all[i])); !set)
            return set;
    return group.End();
}
