#pragma once

#include "quantification/Recalibration.h"
#include "spectrum/Spectrum.h"

#include <cstdint>
#include <span>
#include <vector>

// How far the peaks of a measured spectrum lie from where a model puts them.

// A measured spectrum without background and artefacts. Where the artefacts were modelled too high its counts are
// negative; the record beside them holds 0 there, for peak fits.
struct TMeasuredLines {
    std::vector<double> counts;
    TSpectrum spectrum;
};
TMeasuredLines SubtractArtefacts(const TSpectrum& net, const TSpectrum& artefacts);
TMeasuredLines WithoutArtefacts(const TSpectrum& net);

struct TPeakShift {
    double shift = 0; // measured minus model position, channels
    double residual = 0;
    double widthRatio = 99.999; // measured / model width; this value: not measured
};
TPeakShift FitPeakShift(const TRecalibrationLimits& limits, const TMeasuredLines& measured, const TSpectrum& model,
                        double energy);

struct TLineIntensity {
    double energy = 0; // keV
    double intensity = 0;
};

// One correction from all lines, on the calibration of the measured spectrum. It does nothing when the class is
// negative.
ERecalibrationClass FitRecalibrationGroup(const TMeasuredLines& measured, const TSpectrum& model,
                                          std::span<const TLineIntensity> lines, const TRecalibrationLimits& limits,
                                          TRecalibrationCorrection& correction);
