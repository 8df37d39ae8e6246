#pragma once

#include <cstdint>

// How thoroughly a quantification works, and which peaks it believes. The values here are the thorough set.
struct TFpaSettings {
    bool ExactSecondaryFluorescence = true; // every pair of lines integrated, else one pair for each pair of families

    int32_t OuterIterations = 5;     // rounds of fit and concentrations
    int32_t SecondaryIterations = 2; // rounds of secondary fluorescence in each of them
    int32_t ArtefactRefits = 1;      // updates of escape and sum peaks with a new fit, for each spectrum

    double ConvergenceLimit = 0.1;   // converged when the largest change is below this part of its uncertainty
    double DefaultTolerance = 0.001; // relative, for an element without uncertainty
    double CountingFactor = 2;       // coverage factor of counting statistics
    double PeakWindow = 3;           // half width of line profiles and noise windows, standard deviations

    double MinimumAmplitude = 25;         // counts
    double AmplitudeNoiseFraction = 0.33; // of its noise level that a group's amplitude must exceed
    double NoiseFactor = 2;               // k in the background noise k·√(2B)

    double ArtefactNoiseFactor = 0.5; // share of the noise level that escape and sum peaks must exceed
    double EscapeMinRatio = 0.025;    // least height against the group's main escape line
    double SumMinRatio = 0.025;       // least height against the main sum line of two groups

    double MisfitWindow = 0.75;       // half width, standard deviations; 0: no misfit test
    double MisfitMinCounts = 25;      // model counts that are one unit of excess where the data show no peak
    double MisfitExcessLimit = 0.33;  // accepted share of model counts above the data
    double MisfitDeficitLimit = 0.33; // accepted share of data counts above the model

    double WeakGroupFraction = 0.001; // of the net counts below which a group loses its minor lines; 0: never
    double LinkSignificance = 0.0033; // least amplitude per total counts of a group that links two spectra
    double PathTolerance = 0.001;     // transmission loss below which the gas path counts as transparent

    bool operator==(const TFpaSettings&) const = default;
};

enum class EFpaPrecision { Thorough, Fast };

TFpaSettings DefaultFpaSettings(EFpaPrecision precision);

// Every escape and sum line is modelled, however small.
void ClearArtefactThresholds(TFpaSettings& settings);
