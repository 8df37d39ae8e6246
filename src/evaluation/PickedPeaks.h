#pragma once

#include "evaluation/PeakPicture.h"
#include "evaluation/PeakShape.h"

#include <array>
#include <optional>

// The energy and width scales of a spectrum as straight lines through two peaks that the user has picked.

// How far from a given channel a peak and its flanks are sought.
constexpr int SCALE_PEAK_REACH = 30;

// The full width at half maximum at 5.89 keV, by which detectors are compared; keV.
double CalibrationResolution(const TSpectrumCalibration& calibration);

struct TPickedPeaks {
    std::array<TGaussianPeak, 2> peaks;
    // It leaves the peaks the energies that they have on the spectrum's own scale.
    TSpectrumCalibration calibration;
    CPeakPicture picture;
};

// The channels may come in any order. None when a peak is not there or too weak, or the scales make no sense.
std::optional<TPickedPeaks> CalibrateFromTwoPickedPeaks(const TSpectrum& spectrum, double stripFactor, double channel1,
                                                        double channel2);

// With the true energies of both peaks, keV. None when no spectrum could be processed with the result.
std::optional<TSpectrumCalibration> CalibrateFromEnteredEnergies(const std::array<TGaussianPeak, 2>& peaks,
                                                                 double energy1, double energy2);
