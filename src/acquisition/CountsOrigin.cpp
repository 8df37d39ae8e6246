#include "acquisition/CountsOrigin.h"

#include "common/Numbers.h"

static constexpr const char* SECTION = "Counts";
static constexpr int DECIMALS = 4;

void SaveCountsOrigin(CSettings instrument, const TSpectrum& spectrum, const std::string& sampleName) {
    const TXrayConditions conditions = XrayConditionsOf(spectrum);
    const CSettings::CGroup group(instrument);
    (void)instrument.SetInt(SECTION, "Light", spectrum.task == SPECTRUM_TASK_LIGHT);
    (void)instrument.SetText(SECTION, "Voltage", FormatDoubleTrimmed(conditions.voltage, DECIMALS));
    (void)instrument.SetText(SECTION, "Current", FormatDoubleTrimmed(conditions.current, DECIMALS));
    (void)instrument.SetInt(SECTION, "Filter", conditions.filter);
    (void)instrument.SetInt(SECTION, "Collimator", conditions.collimator);
    (void)instrument.SetText(SECTION, "Sample", sampleName);
}

TCountsOrigin LoadCountsOrigin(const CSettings& instrument) {
    const auto real = [&](const char* name) { return ParseDouble(instrument.GetText(SECTION, name)).value_or(-1); };
    return {.isLight = instrument.GetInt(SECTION, "Light") != 0,
            .conditions = {real("Voltage"), real("Current"), instrument.GetInt(SECTION, "Filter", -1),
                           instrument.GetInt(SECTION, "Collimator", -1)},
            .sampleName = instrument.GetText(SECTION, "Sample")};
}
