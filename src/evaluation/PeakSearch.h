#pragma once

#include "evaluation/PeakShape.h"

#include <vector>

struct TFoundPeak {
    double position = 0;  // channel
    double amplitude = 0; // counts above the background
};

struct TPeakSearch {
    std::vector<TFoundPeak> peaks; // by position
    std::vector<double> background;
};

// Moves a Gaussian of the calibrated width along the net spectrum, and takes a peak wherever it fits within a channel
// and is high enough by the settings. Peaks that do not exceed the background below them are left out.
TPeakSearch SearchPeaks(const TSpectrum& spectrum, const TPeakSettings& settings);
