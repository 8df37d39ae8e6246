#include "handheld/ProductKeys.h"

#include "common/Numbers.h"
#include "platform/Text.h"

#include <cmath>

static constexpr double DEFAULT_LOW_COUNT_RATE = 10;

static constexpr const char* FILTER = "OrgFilter1";
static constexpr const char* VOLTAGE = "OrgVoltage";
static constexpr const char* CALIBR_REGIME = "CalibrRegimeId";
static constexpr const char* STABILISATION_TIME = "StabMaxDuration";
static constexpr const char* LOW_RATE = "LowCR";
static constexpr const char* LOW_RATE_IS_SPECIFIC = "LowCR.CollimatorSpecific";
static constexpr const char* LOW_RATE_OF_COLLIMATOR = "LowCR.C%d";

static std::string KeyFor(ECondition condition, const std::string& key) {
    return condition == ECondition::Light ? "Light" + key : key;
}

bool IsSameVoltage(double a, double b) {
    static constexpr double TOLERANCE = 0.001; // kV
    return std::abs(a - b) <= TOLERANCE;
}

void StoreHandheldRegime(const TModePassRegime& regime, ECondition condition, CPropertyStore& settings) {
    const auto setNumber = [&](const std::string& key, double value) {
        settings.SetString(HANDHELD_SECTION, KeyFor(condition, key), FormatDoubleTrimmed(value));
    };
    const TLowCountRates& rates = regime.lowCountRates;
    settings.SetInt(HANDHELD_SECTION, KeyFor(condition, FILTER), regime.filter);
    setNumber(VOLTAGE, regime.voltage);
    settings.SetInt(HANDHELD_SECTION, KeyFor(condition, LOW_RATE_IS_SPECIFIC), rates.collimatorSpecific);
    setNumber(LOW_RATE, rates.rate);
    for (int index = 0; index < PROFILE_SLOTS; index++)
        if (rates.byCollimator[index] > 0)
            setNumber(SafeFormat(LOW_RATE_OF_COLLIMATOR, index + 1), rates.byCollimator[index]);
    settings.SetString(HANDHELD_SECTION, KeyFor(condition, CALIBR_REGIME), regime.calibrRegime);
    setNumber(STABILISATION_TIME, regime.stabilisation.maxDuration);
}

bool RestoreHandheldRegime(const CPropertyStore& settings, ECondition condition, TModePassRegime& regime) {
    const auto text = [&](const std::string& key) {
        return settings.GetString(HANDHELD_SECTION, KeyFor(condition, key));
    };
    const auto number = [&](const std::string& key) { return ParseDouble(text(key)); };
    const auto integer = [&](const char* key) { return settings.GetInt(HANDHELD_SECTION, KeyFor(condition, key), 0); };

    regime.stabilisation.maxDuration = number(STABILISATION_TIME).value_or(DEFAULT_STABILISATION_TIME);
    regime.calibrRegime = text(CALIBR_REGIME).empty() ? "General" : text(CALIBR_REGIME);
    TLowCountRates& rates = regime.lowCountRates;
    rates = {number(LOW_RATE).value_or(DEFAULT_LOW_COUNT_RATE), number(LOW_RATE) && integer(LOW_RATE_IS_SPECIFIC) != 0};
    for (int index = 0; rates.collimatorSpecific && index < PROFILE_SLOTS; index++)
        rates.byCollimator[index] = number(SafeFormat(LOW_RATE_OF_COLLIMATOR, index + 1)).value_or(0);
    return regime.filter == integer(FILTER) && IsSameVoltage(regime.voltage, number(VOLTAGE).value_or(0));
}
