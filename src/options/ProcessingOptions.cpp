#include "options/ProcessingOptions.h"

#include "spectrum/SpectrumOperations.h"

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

static void StoreCorrections(CProductSettings& settings, ECondition condition, const TCorrectionOptions& options) {
    settings.Update(ESetting::BgSubtract, static_cast<int32_t>(options.method), condition);
    if (const TCustomBackground& custom = options.custom; !custom.isStored)
        WriteCustomBgSpectrum(settings, condition, custom.spectrum.get(), custom.name);
    WriteSettings(settings, options.norm, condition);
    settings.Update(ESetting::BackgroundDetectionParam, options.detection, condition);
    WriteSettings(settings, options.alternative, condition);
    WriteSettings(settings, EscapeSumParamsFromDisplayUnits(options.escapeSum), condition);
}

void StoreProcessingOptions(CProductSettings& settings, const TProcessingOptions& options) {
    for (const ECondition condition : BOTH_CONDITIONS)
        StoreCorrections(settings, condition, options.corrections[condition]);
    settings.Update(ESetting::SeparationEnergy, options.separationEnergy);
    settings.Update(ESetting::AdjustCalibration, options.adjustCalibration);
}

bool IsCustomBgNormByEnergyWindow(ESpectrumNormalization kind) {
    return kind == ESpectrumNormalization::Window;
}
