#include "calibration/PeakShape.h"

#include "common/Numbers.h"
#include "spectrum/SpectrumOperations.h"

#include <algorithm>

static constexpr double HALF_WINDOW_PER_WIDTH = 0.85;
static constexpr double SMALLEST_DETERMINANT = 1e-11;
static constexpr double FIRST_CENTRE_STEP = 2;
static constexpr int CENTRE_STEPS = 11;

TPeakSettings ReadPeakSettings(const CProductSettings& settings, ECondition condition) {
    return {.stripFactor = settings.GetReal(ESetting::BackgroundDetectionParam, condition),
            .minimalAmplitude = settings.GetReal(ESetting::MinimalPeakAmplitude),
            .peakVsBackground = settings.GetReal(ESetting::PeakVsBackground)};
}

TPeakArrays PreparePeakArrays(const TSpectrum& spectrum, double stripFactor, double lowestNet) {
    const auto [background, net] = ComputeBackground(spectrum, {0, spectrum.ChannelCount()}, stripFactor);
    TPeakArrays arrays{{background.Counts().begin(), background.Counts().end()},
                       {net.Counts().begin(), net.Counts().end()}};
    for (double& count : arrays.net)
        count = std::max(count, lowestNet);
    return arrays;
}

TChannelRange ChannelsAround(std::span<const double> values, double centre, double reach) {
    const int count = static_cast<int>(values.size());
    if (!(centre + reach >= 0 && centre - reach < count) || count == 0)
        return {};
    return {BoundedIndex(centre - reach, count), BoundedIndex(centre + reach, count) + 1};
}

int FindMaxInRange(std::span<const double> values, TChannelRange range) {
    return static_cast<int>(std::max_element(values.begin() + range.from, values.begin() + range.to) - values.begin());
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

void FitPeakShape(TGaussianPeak& peak, std::span<const double> values, double fwhmFactor) {
    peak.halfWindow = RoundToLong(peak.width * HALF_WINDOW_PER_WIDTH);
    const TChannelRange range = ChannelsAround(values, peak.centre, peak.halfWindow);
    const double n = range.to - range.from;
    double sumY = 0;
    double sumX2 = 0;
    double sumX2Y = 0;
    double sumX4 = 0;
    for (int channel = range.from; channel < range.to; ++channel) {
        const double x2 = (channel - peak.centre) * (channel - peak.centre);
        const double y = std::log(values[channel]);
        sumY += y;
        sumX2 += x2;
        sumX2Y += x2 * y;
        sumX4 += x2 * x2;
    }
    const double determinant = sumX2 * sumX2 - n * sumX4;
    const double curvature = (sumX2 * sumY - n * sumX2Y) / determinant;
    const bool isPeak = std::abs(determinant) >= SMALLEST_DETERMINANT && std::isfinite(curvature) && curvature < 0;
    peak.curvature = isPeak ? curvature : 0;
    peak.width = isPeak ? std::sqrt(-1 / curvature) * fwhmFactor : 0;
    peak.amplitude = std::exp((sumY - peak.curvature * sumX2) / n);
}

static double SquaredResidual(const TGaussianPeak& peak, std::span<const double> values, TChannelRange range) {
    double sum = 0;
    for (int channel = range.from; channel < range.to; ++channel) {
        const double residual = values[channel] - peak.At(channel);
        sum += residual * residual;
    }
    return sum;
}

void FitPeakCentre(TGaussianPeak& peak, std::span<const double> values, ECentreWindow window) {
    double step = FIRST_CENTRE_STEP;
    for (int round = 0; round < CENTRE_STEPS; ++round, step /= 2) {
        const double present = peak.centre;
        double smallest = HUGE_VAL;
        TGaussianPeak trial = peak;
        for (const double centre : {present - step, present, present + step}) {
            trial.centre = centre;
            const double middle = window == ECentreWindow::AroundTrialCentre ? centre : present;
            const double residual = SquaredResidual(trial, values, ChannelsAround(values, middle, peak.halfWindow));
            if (residual < smallest) {
                smallest = residual;
                peak.centre = centre;
            }
        }
    }
}
