#pragma once

#include "products/ProductSettings.h"
#include "spectrum/Spectrum.h"

#include <cmath>
#include <optional>
#include <span>
#include <vector>

// What the peak search, the peak properties and the calibration from peaks have in common. Positions and widths are in
// channels; a width is the full one at half the maximum.

// 4 ln 2: a peak of width w falls as exp(-GAUSSIAN_DECAY (x / w)²).
constexpr double GAUSSIAN_DECAY = 2.772589;
// The root of that, as the fits of picked peaks take it.
constexpr double FWHM_FACTOR = 1.6651;

// What the product says of the peaks in a spectrum of one condition.
struct TPeakSettings {
    double stripFactor = 0;      // of the background
    double minimalAmplitude = 0; // counts
    double peakVsBackground = 0; // how far a peak must stand out from the noise
};
TPeakSettings ReadPeakSettings(const CProductSettings& settings, ECondition condition);

// A spectrum taken apart, in whole counts for each channel.
struct TPeakArrays {
    std::vector<double> background;
    std::vector<double> net;
};
// A fit to logarithms asks for a `lowestNet` of 1.
TPeakArrays PreparePeakArrays(const TSpectrum& spectrum, double stripFactor, double lowestNet);

// The channels from trunc(centre - reach) to trunc(centre + reach), as far as the values have them.
TChannelRange ChannelsAround(std::span<const double> values, double centre, double reach);
// The first of the highest channels; the range must not be empty.
int FindMaxInRange(std::span<const double> values, TChannelRange range);
// The distance between the channels where a peak has fallen to half of this height, sought up to `reach` channels away.
// A side where it does not fall so far counts as channel 0.
int HalfMaximumWidth(std::span<const double> values, int channel, double height, int reach);

struct TGaussianPeak {
    double centre = 0;
    double amplitude = 0;
    double curvature = 0; // of the logarithm; below 0 for a peak
    double width = 0;
    int halfWindow = 0; // the channels on each side that it was fitted to

    double At(double channel) const {
        return amplitude * std::exp(curvature * (channel - centre) * (channel - centre));
    }
};

// One pass of a fit, with the centre held: the half window from the width so far, then amplitude, curvature and width
// from a parabola through the logarithms of the values. Values that are no peak give curvature and width 0.
void FitPeakShape(TGaussianPeak& peak, std::span<const double> values, double fwhmFactor);

// The channels over which a trial centre is judged.
enum class ECentreWindow { AroundPresentCentre, AroundTrialCentre };
// Moves the centre, in halving steps, to where the shape fits best. It may leave the spectrum.
void FitPeakCentre(TGaussianPeak& peak, std::span<const double> values, ECentreWindow window);
