#pragma once

#include "spectrum/Spectrum.h"
#include "spectrum/Statistics.h"

#include <cmath>
#include <optional>
#include <span>

// Fits of a normal distribution to one peak. Positions and widths are in channels; a width is the full one at half the
// maximum.

struct TGaussianPeak {
    double centre = 0;
    double amplitude = 0; // counts
    double curvature = 0; // of the logarithm; below 0
    double width = 0;
    int halfWindow = 0; // the channels on each side that it was fitted to

    double At(double channel) const {
        return amplitude * std::exp(curvature * (channel - centre) * (channel - centre));
    }
};

// Every use has its own constants: a calibration or a correction that was made with them holds only for them.
struct TPeakFitRules {
    int passes = 3;
    double halfWindowPerWidth = 0.85;
    double fwhmFactor = 1.6651; // the root of 4 ln 2, as exactly as the use takes it
    int centreSteps = 11;
    // Whether a trial centre is judged by the channels around itself, or by those around the present centre.
    bool windowFollowsTrial = false;
    double (*density)(double) = ExactNormalDensity;
};

// From a first guess of centre and width. Each pass takes height and width from a parabola through the logarithms of
// the values, where 0 counts as 1, and then moves the centre in halving steps to where the curve fits best. None when
// the values are no peak, or when the centre leaves them.
std::optional<TGaussianPeak> FitPeak(std::span<const double> values, double centre, double width,
                                     const TPeakFitRules& rules);
// The peak of the counts that holds the channel, as the energy calibration and its corrections fit it.
std::optional<TGaussianPeak> FitGaussianPeak(const TSpectrum& spectrum, int channel);

// The channels from trunc(centre - reach) to trunc(centre + reach), as far as the values have them.
TChannelRange ChannelsAround(std::span<const double> values, double centre, double reach);
// The distance between the channels where a peak has fallen to half of this height, sought up to `reach` channels away.
// A side where it does not fall so far counts as channel 0.
int HalfMaximumWidth(std::span<const double> values, int channel, double height, int reach);
