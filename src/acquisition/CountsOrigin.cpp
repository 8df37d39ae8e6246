#include "acquisition/CountsOrigin.h"

#include "common/Numbers.h"
#include "document/WyvDoc.h"

static constexpr const char* SECTION = "Counts";
static constexpr int DECIMALS = 4;

void SaveCountsOrigin(CSettings instrument, const CWyvDoc& document) {
    const TSpectrum& spectrum = document.GetSpectrum();
    const CSettings::CGroup group(instrument);
    (void)instrument.SetInt(SECTION, "Light", document.IsLight());
    (void)instrument.SetText(SECTION, "Voltage", FormatDoubleTrimmed(spectrum.voltage, DECIMALS));
    (void)instrument.SetText(SECTION, "Current", FormatDoubleTrimmed(spectrum.current, DECIMALS));
    (void)instrument.SetInt(SECTION, "Filter", document.GetFilterIndex());
    (void)instrument.SetInt(SECTION, "Collimator", document.GetCollimatorIndex());
    (void)instrument.SetText(SECTION, "Sample", document.GetSampleName());
}

TCountsOrigin LoadCountsOrigin(const CSettings& instrument) {
    const auto real = [&](const char* name) { return ParseDouble(instrument.GetText(SECTION, name)).value_or(-1); };
    return {.isLight = instrument.GetInt(SECTION, "Light") != 0,
            .conditions = {real("Voltage"), real("Current"), instrument.GetInt(SECTION, "Filter", -1),
                           instrument.GetInt(SECTION, "Collimator", -1)},
            .sampleName = instrument.GetText(SECTION, "Sample")};
}
