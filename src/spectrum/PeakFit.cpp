#include "common/Numbers.h"
#include "spectrum/SpectrumOperations.h"
#include "spectrum/Statistics.h"

#include <algorithm>
#include <cmath>
#include <numbers>

// The width of a peak at half its height, from the first channel on its left that is as low to the last on its right
// that is not; 0 or less for what is no peak.
static double WidthAtHalfHeight(std::span<const uint32_t> counts, int peak) {
    const auto isLow = [half = counts[peak] / 2](uint32_t count) { return count <= half; };
    int left = peak;
    while (left > 0 && !isLow(counts[left]))
        --left;
    const auto right = std::find_if(counts.begin() + peak, counts.end(), isLow);
    return right != counts.end() ? static_cast<double>(right - counts.begin() - 1 - left) : 0;
}

static TChannelRange WindowOf(double centre, int halfWidth, int channelCount) {
    const int middle = static_cast<int>(centre);
    return {std::max(0, middle - halfWidth), std::min(channelCount, middle + halfWidth + 1)};
}

// The curve height * exp(slope * (channel - centre)^2).
struct TPeakCurve {
    double centre;
    double slope;
    double height;
};

// Height and slope by a straight line through the logarithms of the counts; false when the curve does not open
// downwards.
static bool FitHeight(std::span<const uint32_t> counts, int halfWidth, TPeakCurve& curve) {
    const TChannelRange window = WindowOf(curve.centre, halfWidth, static_cast<int>(counts.size()));
    double sumX = 0, sumY = 0, sumXX = 0, sumXY = 0;
    for (int channel = window.from; channel < window.to; ++channel) {
        const double x = (channel - curve.centre) * (channel - curve.centre);
        const double y = counts[channel] > 0 ? std::log(counts[channel]) : 0;
        sumX += x;
        sumY += y;
        sumXX += x * x;
        sumXY += x * y;
    }
    const double number = window.to - window.from;
    curve.slope = (sumX * sumY - number * sumXY) / (sumX * sumX - number * sumXX);
    curve.height = std::exp((sumY - curve.slope * sumX) / number);
    return curve.slope < 0;
}

static double SquaredResiduals(std::span<const uint32_t> counts, int halfWidth, const TPeakCurve& curve) {
    const TChannelRange window = WindowOf(curve.centre, halfWidth, static_cast<int>(counts.size()));
    const double perSigma = std::sqrt(-2 * curve.slope);
    const double height = curve.height * std::sqrt(2 * std::numbers::pi);
    double sum = 0;
    for (int channel = window.from; channel < window.to; ++channel) {
        const double residual = counts[channel] - height * NormalDensity((channel - curve.centre) * perSigma);
        sum += residual * residual;
    }
    return sum;
}

// Moves the centre in ever smaller steps to where the curve fits best.
static void FitCentre(std::span<const uint32_t> counts, int halfWidth, TPeakCurve& curve) {
    double step = 2;
    for (int round = 0; round < 9; ++round, step /= 2) {
        double best = 1e300;
        const double middle = curve.centre;
        for (const double centre : {middle - step, middle, middle + step}) {
            TPeakCurve candidate = curve;
            candidate.centre = centre;
            const double residuals = SquaredResiduals(counts, halfWidth, candidate);
            if (residuals < best) {
                best = residuals;
                curve.centre = centre;
            }
        }
    }
}

std::optional<TPeakFit> FitGaussianPeak(const TSpectrum& spectrum, int channel) {
    const std::span<const uint32_t> counts = spectrum.Counts();
    if (channel < 0 || channel >= std::ssize(counts))
        return std::nullopt;
    double width = WidthAtHalfHeight(counts, channel);
    TPeakCurve curve{static_cast<double>(channel), 0, 0};
    for (int round = 0; round < 4; ++round) {
        const int halfWidth = BoundedIndex(std::round(2 * FwhmToSigma(width)), MAX_CHANNELS);
        if (!(width > 0) || !FitHeight(counts, halfWidth, curve))
            return std::nullopt;
        FitCentre(counts, halfWidth, curve);
        width = std::sqrt(-1 / curve.slope) * 1.66510922;
    }
    return TPeakFit{curve.centre, width, curve.height};
}
