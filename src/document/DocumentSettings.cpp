#include "document/DocumentSettings.h"

#include "services/SharedSettings.h"
#include "services/ViewSettings.h"

static constexpr const char* SECTION = TViewSettings::SECTION;
static constexpr const char* OWN_SPECTRUM_ONLY = "Spectrum View Mode";

int ReadDefaultChannelCount(const CSettings& settings) {
    static constexpr int USUAL = 2048;
    const int count = settings.GetInt(SECTION, DEFAULT_CHANNEL_COUNT, USUAL);
    return count < 0 ? USUAL : std::min(count, MAX_CHANNELS);
}

EDrawMode ReadDefaultDrawMode(const CSettings& settings) {
    return DrawModeFromNumber(
        settings.GetInt(SECTION, TViewSettings::DRAW_MODE, static_cast<int32_t>(EDrawMode::Line)));
}

bool ReadSubtractBackground(const CSettings& settings) {
    return settings.GetInt(SECTION, TViewSettings::SUBTRACT_BACKGROUND, false) != 0;
}

bool ReadComparisonDisplay(const CSettings& settings) {
    return settings.GetInt(SECTION, OWN_SPECTRUM_ONLY, true) == 0;
}

bool ReadElementsFromProduct(const CSettings& settings) {
    return settings.GetInt(SECTION, "PtFromProduct", true) != 0;
}

TStatus WriteElementsFromProduct(CSettings& settings, bool fromProduct) {
    return settings.SetInt(SECTION, "PtFromProduct", fromProduct);
}

static void Remember(CSettings& settings, const char* name, int32_t value) {
    if (settings.GetInt(SECTION, TViewSettings::AUTO_SAVE, true) != 0 && settings.GetInt(SECTION, name, -1) != value)
        (void)settings.SetInt(SECTION, name, value);
}

void RememberDefaultDrawMode(CSettings& settings, EDrawMode mode) {
    Remember(settings, TViewSettings::DRAW_MODE, static_cast<int32_t>(mode));
}

void RememberComparisonDisplay(CSettings& settings, bool on) {
    Remember(settings, OWN_SPECTRUM_ONLY, !on);
}

static constexpr const char* DIALOGS = "Dialogs";
static constexpr const char* SAVE_FOLDER = "File Save As Path";

std::filesystem::path ReadSaveFolder(const CSettings& settings) {
    return settings.GetText(DIALOGS, SAVE_FOLDER);
}

void RememberSaveFolder(CSettings& settings, const std::filesystem::path& folder) {
    (void)settings.SetText(DIALOGS, SAVE_FOLDER, (folder / "").string());
}
