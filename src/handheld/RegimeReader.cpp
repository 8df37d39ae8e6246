#include "common/TextSearch.h"
#include "handheld/ModeValues.h"
#include "platform/Text.h"
#include "profile/ProfileAccess.h"

#include <cmath>

static constexpr double LEAST_STABILISATION_FACTOR = 0.01;
static constexpr double GREATEST_STABILISATION_FACTOR = 100;

// The number of a text like "Calibr x 0.5".
static std::optional<double> ParseMultiple(std::string_view text, const std::string& base) {
    const std::string start = base + " x ";
    return FindNoCase(text, start) == 0 ? ParseDouble(text.substr(start.size())) : std::nullopt;
}

static void ReadXRayKeys(CModeValues& values, const THandheldKey& key, std::string_view name,
                         const THardwareProfile& profile, TModePassRegime& regime) {
    regime.slot = key.Integer("DppSlot").value_or(0);
    values.Require(IsDppSlotInRange(profile, regime.slot), key, "DppSlot");
    regime.task = key.Integer("Task").value_or(0);
    values.Require(GetProfileTask(profile, regime.task), key, "Task");
    regime.filter = ResolveFilterText(profile, key.Text("Filter"), name).value_or(0);
    values.Require(GetProfileFilter(profile, regime.filter), key, "Filter");
    regime.voltage = values.Number(key, "Voltage");
    values.Require(IsVoltageInTubeRange(profile, regime.voltage), key, "Voltage");
    regime.lowCountRates =
        ReadLowCountRates(key, profile, [&](const std::string& value) { return values.Number(key, value); });
}

static void ReadCalibrationValues(CModeValues& values, const THandheldKey& key, TModePassRegime& regime,
                                  TEscapeSumParams& escapeSum) {
    regime.calibration = {{values.Number(key, "En0"), values.Number(key, "En1"), values.Number(key, "En2")},
                          {values.Number(key, "W0"), values.Number(key, "W1"), values.Number(key, "W2")}};
    escapeSum = {key.Number("Esc.Coeff").value_or(1), key.Number("Esc.Offset").value_or(0),
                 key.Number("Sum.Tau").value_or(5e-7), key.Number("Sum.Offset").value_or(0)};
    regime.dppTemperature = key.Number("DppT").value_or(0);
}

static double ReadCurrent(CModeValues& values, const THandheldKey& key, double calibrated) {
    static constexpr double STEPS = 100;     // in one µA
    static constexpr double ROUNDING = 1e-9; // a product that is a whole number of steps must not lose one
    const std::string text = key.Text("Current");
    double current = EqualNoCase(text, "Calibr") ? calibrated : ParseDouble(text).value_or(0);
    if (const std::optional<double> factor = ParseMultiple(text, "Calibr"))
        current = std::floor(calibrated * *factor * STEPS + ROUNDING) / STEPS;
    values.Require(current > 0 && std::isfinite(current), key, "Current");
    return current;
}

// A calibration regime has no default to refer to.
static TModeStabilisation ReadStabilisation(CModeValues& values, const THandheldKey& key,
                                            const std::optional<TModeStabilisation>& byDefault) {
    const std::string kind = key.Text("Stab.Do");
    if (EqualNoCase(kind, "No"))
        return {.maxDuration = byDefault.value_or(TModeStabilisation()).maxDuration};
    if (EqualNoCase(kind, "InCountRate"))
        return {true, values.Number(key, "Stab.Min"), values.Number(key, "Stab.Max"),
                values.Number(key, "Stab.MaxDuration")};

    const double factor = EqualNoCase(kind, "Default") ? 1 : ParseMultiple(kind, "Default").value_or(0);
    values.Require(byDefault && LEAST_STABILISATION_FACTOR <= factor && factor <= GREATEST_STABILISATION_FACTOR, key,
                   "Stab.Do");
    TModeStabilisation stabilisation = byDefault.value_or(TModeStabilisation());
    stabilisation.minimum *= factor;
    stabilisation.maximum *= factor;
    return stabilisation;
}

TModePassRegime ReadPassRegime(CModeValues& values, const THandheldKey& key, const std::string& modeItem,
                               const THardwareProfile& profile, TProcessingConditionSettings& processing) {
    TModePassRegime regime;
    const std::string xrayName = values.Text(key, "XRayRegime");
    const bool isCustom = EqualNoCase(xrayName, "Custom");
    const THandheldKey xray = isCustom ? key : values.Key(JoinDevicePath(HANDHELD_XRAY_REGIMES, xrayName), 0);
    ReadXRayKeys(values, xray, xrayName, profile, regime);
    processing.xrayDataSource = values.File(xray, "DB", isCustom ? modeItem : xray.item);
    values.Require(!processing.xrayDataSource.empty(), xray, "DB");

    regime.calibrRegime = values.Text(key, "CalibrRegime");
    const THandheldKey calibration = values.Key(JoinDevicePath(HANDHELD_CALIBR_REGIMES, regime.calibrRegime), 1);
    ReadCalibrationValues(values, values.SubKey(calibration, "Values"), regime, processing.escapeSum);
    const double calibratedCurrent = values.Number(values.SubKey(calibration, "Stats"), "TubeCurrent");
    const TModeStabilisation byDefault = ReadStabilisation(values, values.SubKey(calibration, "DefaultStab"), {});

    regime.current = LimitCurrentToTubePower(profile.tub, regime.voltage, ReadCurrent(values, key, calibratedCurrent));
    regime.stabilisation = ReadStabilisation(values, key, byDefault);
    const char* durationName = key.Number("Temp.Duration") ? "Temp.Duration" : "Duration";
    regime.duration = values.Number(key, durationName);
    values.Require(regime.duration >= 0, key, durationName);
    return regime;
}
