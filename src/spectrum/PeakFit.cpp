#include "spectrum/PeakFit.h"

#include "common/Numbers.h"

#include <numbers>
#include <vector>

static constexpr double FIRST_CENTRE_STEP = 2;
static constexpr double SMALLEST_DETERMINANT = 1e-11;

TChannelRange ChannelsAround(std::span<const double> values, double centre, double reach) {
    const int count = static_cast<int>(values.size());
    if (!(centre + reach >= 0 && centre - reach < count) || count == 0)
        return {};
    return {BoundedIndex(centre - reach, count), BoundedIndex(centre + reach, count) + 1};
}

int HalfMaximumWidth(std::span<const double> values, int channel, double height, int reach) {
    const TChannelRange range = ChannelsAround(values, channel, reach);
    int left = channel;
    while (left >= range.from && values[left] > height / 2)
        --left;
    int right = channel;
    while (right < range.to && values[right] > height / 2)
        ++right;
    return (right < range.to ? right - 1 : 0) - (left >= range.from ? left : 0);
}

// Amplitude, curvature and width for the present centre; false when the curve does not open downwards.
static bool FitShape(TGaussianPeak& peak, std::span<const double> values, const TPeakFitRules& rules) {
    peak.halfWindow = RoundToLong(peak.width * rules.halfWindowPerWidth);
    const TChannelRange range = ChannelsAround(values, peak.centre, peak.halfWindow);
    const double n = range.to - range.from;
    double sumY = 0;
    double sumX2 = 0;
    double sumX2Y = 0;
    double sumX4 = 0;
    for (int channel = range.from; channel < range.to; ++channel) {
        const double x2 = (channel - peak.centre) * (channel - peak.centre);
        const double y = values[channel] != 0 ? std::log(values[channel]) : 0;
        sumY += y;
        sumX2 += x2;
        sumX2Y += x2 * y;
        sumX4 += x2 * x2;
    }
    const double determinant = sumX2 * sumX2 - n * sumX4;
    peak.curvature = (sumX2 * sumY - n * sumX2Y) / determinant;
    peak.width = std::sqrt(-1 / peak.curvature) * rules.fwhmFactor;
    peak.amplitude = std::exp((sumY - peak.curvature * sumX2) / n);
    return std::abs(determinant) >= SMALLEST_DETERMINANT && std::isfinite(peak.curvature) && peak.curvature < 0;
}

static double SquaredResidual(const TGaussianPeak& peak, std::span<const double> values, TChannelRange range,
                              const TPeakFitRules& rules) {
    const double perSigma = std::sqrt(-2 * peak.curvature);
    const double height = peak.amplitude * std::sqrt(2 * std::numbers::pi);
    double sum = 0;
    for (int channel = range.from; channel < range.to; ++channel) {
        const double residual = values[channel] - height * rules.density((channel - peak.centre) * perSigma);
        sum += residual * residual;
    }
    return sum;
}

static void FitCentre(TGaussianPeak& peak, std::span<const double> values, const TPeakFitRules& rules) {
    double step = FIRST_CENTRE_STEP;
    for (int round = 0; round < rules.centreSteps; ++round, step /= 2) {
        const double present = peak.centre;
        double smallest = HUGE_VAL;
        TGaussianPeak trial = peak;
        for (const double centre : {present - step, present, present + step}) {
            trial.centre = centre;
            const double middle = rules.windowFollowsTrial ? centre : present;
            const double residual =
                SquaredResidual(trial, values, ChannelsAround(values, middle, peak.halfWindow), rules);
            if (residual < smallest) {
                smallest = residual;
                peak.centre = centre;
            }
        }
    }
}

std::optional<TGaussianPeak> FitPeak(std::span<const double> values, double centre, double width,
                                     const TPeakFitRules& rules) {
    TGaussianPeak peak{.centre = centre, .width = width};
    for (int pass = 0; pass < rules.passes; ++pass) {
        if (!(peak.width > 0) || !FitShape(peak, values, rules))
            return std::nullopt;
        FitCentre(peak, values, rules);
        // Outside the values there is nothing to differ from, so that such a centre would fit best.
        if (peak.centre < 0 || peak.centre > static_cast<double>(values.size()) - 1)
            return std::nullopt;
    }
    return peak;
}

std::optional<TGaussianPeak> FitGaussianPeak(const TSpectrum& spectrum, int channel) {
    static constexpr TPeakFitRules RULES{.passes = 4,
                                         .halfWindowPerWidth = 2 * FwhmToSigma(1),
                                         .fwhmFactor = 1.66510922,
                                         .centreSteps = 9,
                                         .windowFollowsTrial = true,
                                         .density = NormalDensity};
    const std::vector<double> counts(spectrum.Counts().begin(), spectrum.Counts().end());
    const int count = spectrum.ChannelCount();
    if (channel < 0 || channel >= count)
        return std::nullopt;
    return FitPeak(counts, channel, HalfMaximumWidth(counts, channel, counts[channel], count), RULES);
}
