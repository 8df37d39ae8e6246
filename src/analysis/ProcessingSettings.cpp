#include "analysis/ProcessingSettings.h"

static constexpr ECondition CONDITIONS[] = {ECondition::Main, ECondition::Light};

TProcessingSettings ReadProcessingSettings(const CProductSettings& settings) {
    TProcessingSettings processing{
        .adjustCalibration = settings.GetFlag(ESetting::AdjustCalibration),
        .separationEnergy = settings.GetReal(ESetting::SeparationEnergy),
        .peakSearch = ReadSettings<TPeakSearchParams>(settings),
        .directEscapeZone = ReadSettings<TDirectEscapeZone>(settings),
        .associations = ReadSettings<TAssocSettings>(settings),
        .leMinFraction = settings.GetReal(ESetting::LeMinFraction),
        .goldPlating = ReadSettings<TGoldPlatingSettings>(settings),
        .automaticElements = settings.GetElements(ESetting::AutoFpaSelection),
        .spuriousIntensities = ReadSpuriousIntensities(settings),
        .baroCorrection = ReadSettings<TBaroCorrection>(settings),
        .acidEtch = ReadSettings<TAcidEtchCorrections>(settings),
    };
    for (const ECondition condition : CONDITIONS) {
        TProcessingConditionSettings& block = processing.conditions[static_cast<size_t>(condition)];
        block.escapeSum = ReadSettings<TEscapeSumParams>(settings, condition);
        block.backgroundDetection = settings.GetReal(ESetting::BackgroundDetectionParam, condition);
        block.altBackground = ReadSettings<TAltBackground>(settings, condition);
        block.calibrationElements = settings.GetElements(ESetting::CalAdjSel, condition);
    }
    return processing;
}

void WriteProcessingSettings(CProductSettings& settings, const TProcessingSettings& processing) {
    settings.SetFlag(ESetting::AdjustCalibration, processing.adjustCalibration);
    settings.SetReal(ESetting::SeparationEnergy, processing.separationEnergy);
    WriteSettings(settings, processing.peakSearch);
    WriteSettings(settings, processing.directEscapeZone);
    WriteSettings(settings, processing.associations);
    settings.SetReal(ESetting::LeMinFraction, processing.leMinFraction);
    WriteSettings(settings, processing.goldPlating);
    settings.SetElements(ESetting::AutoFpaSelection, processing.automaticElements);
    WriteSpuriousIntensities(settings, processing.spuriousIntensities);
    WriteSettings(settings, processing.baroCorrection);
    WriteSettings(settings, processing.acidEtch);
    for (const ECondition condition : CONDITIONS) {
        const TProcessingConditionSettings& block = processing.For(condition);
        WriteSettings(settings, block.escapeSum, condition);
        settings.SetReal(ESetting::BackgroundDetectionParam, block.backgroundDetection, condition);
        WriteSettings(settings, block.altBackground, condition);
        settings.SetElements(ESetting::CalAdjSel, block.calibrationElements, condition);
    }
}
