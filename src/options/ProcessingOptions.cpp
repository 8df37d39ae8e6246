#include "options/ProcessingOptions.h"

#include "options/SettingsUpdate.h"
#include "spectrum/SpectrumOperations.h"

// Smaller differences are no change. They are in the units of the page.
static constexpr double TOLERANCE = 1e-6;
static constexpr double NORM_TOLERANCE = 1e-8;

static TCorrectionOptions ReadCorrections(const CProductSettings& settings, ECondition condition) {
    return {.method = settings.GetEnum<EBgSubtract>(ESetting::BgSubtract, condition),
            .detection = settings.GetReal(ESetting::BackgroundDetectionParam, condition),
            .alternative = ReadSettings<TAltBackground>(settings, condition),
            .custom = {.spectrum = ReadCustomBgSpectrum(settings, condition),
                       .name = settings.GetText(ESetting::CustomBgSpName, condition),
                       .isStored = true},
            .norm = ReadSettings<TCustomBgNorm>(settings, condition),
            .escapeSum = EscapeSumParamsToDisplayUnits(ReadSettings<TEscapeSumParams>(settings, condition))};
}

TProcessingOptions ReadProcessingOptions(const CProductSettings& settings) {
    return {.corrections = {ReadCorrections(settings, ECondition::Main), ReadCorrections(settings, ECondition::Light)},
            .separationEnergy = settings.GetReal(ESetting::SeparationEnergy),
            .adjustCalibration = settings.GetFlag(ESetting::AdjustCalibration),
            .processAfterAcquisition = settings.GetFlag(ESetting::ProcessAfterAcq)};
}

// True when the product has another spectrum now.
static bool StoreCustomBackground(CProductSettings& settings, ECondition condition, const TCustomBackground& custom) {
    if (custom.isStored)
        return false;
    const std::optional<std::string> former = settings.GetBinary(ESetting::CustomBgSpectrum, condition);
    WriteCustomBgSpectrum(settings, condition, custom.spectrum.get(), custom.name);
    return settings.GetBinary(ESetting::CustomBgSpectrum, condition) != former;
}

static bool StoreCorrections(CProductSettings& settings, ECondition condition, const TCorrectionOptions& options) {
    CSettingsUpdate update(settings, condition);
    update.Int(ESetting::BgSubtract, static_cast<int32_t>(options.method));
    const bool hasOtherSpectrum = StoreCustomBackground(settings, condition, options.custom);
    if (options.norm.kind != ReadSettings<TCustomBgNorm>(settings, condition).kind)
        update.Text(ESetting::CustomBgNormBy, SpectrumNormalizationName(options.norm.kind));
    update.Real(ESetting::CustomBgNormMinEnergy, options.norm.minEnergy, NORM_TOLERANCE);
    update.Real(ESetting::CustomBgNormMaxEnergy, options.norm.maxEnergy, NORM_TOLERANCE);
    update.Real(ESetting::BackgroundDetectionParam, options.detection, TOLERANCE);
    update.Flag(ESetting::AltBgUse, options.alternative.Use);
    update.Real(ESetting::AltBgStart, options.alternative.Start, TOLERANCE);
    update.Real(ESetting::AltBgEnd, options.alternative.End, TOLERANCE);
    update.Real(ESetting::AltBgParam, options.alternative.Param, TOLERANCE);

    const TEscapeSumParams values = EscapeSumParamsFromDisplayUnits(options.escapeSum);
    const TEscapeSumParams tolerances = EscapeSumParamsFromDisplayUnits({TOLERANCE, TOLERANCE, TOLERANCE, TOLERANCE});
    update.Real(ESetting::EscapeCoeff, values.escapeFactor, tolerances.escapeFactor);
    update.Real(ESetting::EscapeOffset, values.escapeOffset, tolerances.escapeOffset);
    update.Real(ESetting::SumTau, values.sumTime, tolerances.sumTime);
    update.Real(ESetting::SumOffset, values.sumOffset, tolerances.sumOffset);
    return update.HasChanged() || hasOtherSpectrum;
}

bool StoreProcessingOptions(CProductSettings& settings, const TProcessingOptions& options) {
    bool hasChanged = false;
    for (const ECondition condition : BOTH_CONDITIONS)
        hasChanged |= StoreCorrections(settings, condition, options.corrections[condition]);
    CSettingsUpdate update(settings);
    update.Real(ESetting::SeparationEnergy, options.separationEnergy, TOLERANCE);
    update.Flag(ESetting::AdjustCalibration, options.adjustCalibration);
    hasChanged |= update.HasChanged();
    update.Flag(ESetting::ProcessAfterAcq, options.processAfterAcquisition); // has no bearing on intensities
    return hasChanged;
}

bool IsCustomBgNormByEnergyWindow(ESpectrumNormalization kind) {
    return kind == ESpectrumNormalization::Window;
}
