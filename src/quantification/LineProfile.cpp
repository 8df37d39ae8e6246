#include "quantification/LineProfile.h"

#include "spectrum/Statistics.h"

#include <algorithm>
#include <cmath>
#include <numeric>

TPeakPlace PlaceOfPeak(double energy, const TSpectrumCalibration& calibration) {
    return {CalibChannelFromEnergy(energy, calibration.energy),
            FwhmToSigma(CalibPeakWidthInChannels(energy, calibration))};
}

double NoiseAroundPeak(const TSpectrum& spectrum, double energy, const TFpaSettings& settings) {
    const TChannelRange window =
        PlaceOfPeak(energy, spectrum.calibration).Window(settings.PeakWindow, spectrum.ChannelCount());
    const double counts =
        std::accumulate(spectrum.counts.begin() + window.from, spectrum.counts.begin() + window.to, 0.0);
    return BackgroundUncertainty(counts, settings.NoiseFactor);
}

CLineProfile::CLineProfile(const TFpaSettings& settings, const TFpaLineShape& shape)
    : m_shape(shape), m_left(shape.values.empty() ? settings.PeakWindow : -shape.lower),
      m_right(shape.values.empty() ? settings.PeakWindow : shape.upper) {}

// Narrower peaks, in channels, would fall between the channels.
constexpr double LEAST_SIGMA = 0.05;

TChannelRange CLineProfile::Range(const TPeakPlace& peak, int channelCount) const {
    if (!(peak.sigma >= LEAST_SIGMA))
        return {};
    return ChannelWindowAround(peak.centre, m_left * peak.sigma, m_right * peak.sigma, channelCount);
}

double CLineProfile::MeasuredShape(double x) const {
    const double position = (x - m_shape.lower) * m_shape.samplesPerUnit;
    if (!(position >= 0) || x > m_shape.upper || position >= static_cast<double>(m_shape.values.size()) - 1)
        return 0;
    const auto i = static_cast<size_t>(position);
    return m_shape.values[i] + (m_shape.values[i + 1] - m_shape.values[i]) * (position - static_cast<double>(i));
}

void CLineProfile::Add(const TPeakPlace& peak, double area, std::span<double> model, int from) const {
    TChannelRange range = Range(peak, from + static_cast<int>(model.size()));
    range.from = std::max(range.from, from);
    const double height = area / peak.sigma;
    const double step = 1 / peak.sigma;
    const double first = (range.from - peak.centre) * step;
    if (!m_shape.values.empty()) {
        for (int channel = range.from; channel < range.to; ++channel)
            model[channel - from] += height * MeasuredShape((channel - peak.centre) * step);
        return;
    }
    // exp(-(x + s)²/2) is exp(-x²/2) times a ratio that itself changes by exp(-s²) from step to step.
    double value = height * ExactNormalDensity(first);
    double ratio = std::exp(-(first + step / 2) * step);
    const double change = std::exp(-step * step);
    for (int channel = range.from; channel < range.to; ++channel) {
        model[channel - from] += value;
        value *= ratio;
        ratio *= change;
    }
}
