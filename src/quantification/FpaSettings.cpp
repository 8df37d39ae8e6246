#include "quantification/FpaSettings.h"

TFpaSettings DefaultFpaSettings(EFpaPrecision precision) {
    TFpaSettings settings;
    if (precision == EFpaPrecision::Fast) {
        settings.ExactSecondaryFluorescence = false;
        settings.EscapeMinRatio = 0.075;
        settings.SumMinRatio = 0.15;
    }
    return settings;
}

void ClearArtefactThresholds(TFpaSettings& settings) {
    settings.ArtefactNoiseFactor = 0;
    settings.EscapeMinRatio = 0;
    settings.SumMinRatio = 0;
}
