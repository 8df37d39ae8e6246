#include "services/DisplayColors.h"

#include "common/Colors.h"
#include "common/UserSettings.h"

namespace {

constexpr const char* SECTION = "Colors";

// As 0x00BBGGRR.
constexpr std::array<TUserSetting<int32_t>, DISPLAY_COLOR_COUNT> COLOR_SETTINGS = {{
    {SECTION, "BackGround", 0x800000},
    {SECTION, "InactiveBack", 0x8B8368},
    {SECTION, "DisabledBack", 0x7C5858},
    {SECTION, "Spe\u0441trum", 0x00FFFF}, // stored settings have this name with a Cyrillic letter
    {SECTION, "Histogram", 0xFF00FF},
    {SECTION, "Pointer", 0x00FF00},
    {SECTION, "KLMPointer", 0xFFFFFF},
    {SECTION, "Text", 0xFFFFFF},
    {SECTION, "Grid", 0x808080},
    {SECTION, "PTSelected", 0x5BADFF},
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
        colors.all[i] = ColorFromNumber(Get(settings, COLOR_SETTINGS[i]));
    return colors;
}

TStatus WriteDisplayColors(CSettings& settings, const TDisplayColors& colors) {
    CSettings::CGroup group(settings);
    for (size_t i = 0; i < DISPLAY_COLOR_COUNT; i++)
        (void)Set(settings, COLOR_SETTINGS[i], NumberOfColor(colors.all[i]));
    return group.End();
}
