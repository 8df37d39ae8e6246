#include "quantification/FpaSettings.h"

TFpaSettings DefaultFpaSettings(EFpaPrecision precision) {
    TFpaSettings settings;
    if (precision == EFpaPrecision::Thorough)
        return settings;

    settings.ExactSecondaryFluorescence = false;
    settings.EscapeMinRatio = 0.075;
    settings.SumMinRatio = 0.15;
    if (precision == EFpaPrecision::Fast)
        return settings;

    settings.OuterIterations = 1;
    settings.SecondaryIterations = 0;
    settings.ArtefactRefits = 0;
    settings.ConvergenceLimit = 1;
    settings.DefaultTolerance = 0.02;
    settings.MinimumAmplitude = 100;
    settings.AmplitudeNoiseFraction = 2;
    settings.NoiseFactor = 4;
    settings.MisfitExcessLimit = 0.5;
    settings.MisfitDeficitLimit = 0.5;
    settings.WeakGroupFraction = 0;
    settings.PathTolerance = 1000;
    return settings;
}

void ClearArtefactThresholds(TFpaSettings& settings) {
    settings.ArtefactNoiseFactor = 0;
    settings.EscapeMinRatio = 0;
    settings.SumMinRatio = 0;
}
