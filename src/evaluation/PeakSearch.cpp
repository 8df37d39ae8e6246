#include "evaluation/PeakSearch.h"

#include "common/Numbers.h"

#include <algorithm>

static constexpr double EDGE_WIDTHS = 3; // that are not searched at both ends
static constexpr double HALF_WINDOW_PER_WIDTH = 1.2;
static constexpr int SMALLEST_HALF_WINDOW = 2;

namespace {

// A Gaussian of height 1 and its derivative by the position. The first is even and the second odd, so only the side
// from the centre on is kept.
class CPeakTemplate {
  public:
    void Build(double width) {
        const int halfWindow = std::max(RoundToLong(width * HALF_WINDOW_PER_WIDTH), SMALLEST_HALF_WINDOW);
        m_decay = GAUSSIAN_DECAY / (width * width);
        m_shape.resize(halfWindow + 1);
        m_shape[0] = 1;
        m_shapeSquares = 1;
        m_slopeSquares = 0;
        // exp(-c i²) follows from its predecessor by the factor exp(-c (2i - 1)), which spares a call for each channel.
        double factor = std::exp(-m_decay);
        const double factorStep = factor * factor;
        for (int i = 1; i <= halfWindow; ++i, factor *= factorStep) {
            m_shape[i] = m_shape[i - 1] * factor;
            m_shapeSquares += 2 * Shape(i) * Shape(i);
            m_slopeSquares += 2 * Slope(i) * Slope(i);
        }
    }

    int HalfWindow() const { return static_cast<int>(m_shape.size()) - 1; }
    double Shape(int offset) const { return m_shape[std::abs(offset)]; }

    double FitAmplitude(std::span<const double> net, int centre) const {
        const TChannelRange range = ChannelsAround(net, centre, HalfWindow());
        double sum = 0;
        for (int channel = range.from; channel < range.to; ++channel)
            sum += net[channel] * Shape(channel - centre);
        return sum / m_shapeSquares;
    }

    // How far the peak lies from the centre, in channels.
    double FitShift(std::span<const double> net, int centre, double amplitude) const {
        const TChannelRange range = ChannelsAround(net, centre, HalfWindow());
        double sum = 0;
        for (int channel = range.from; channel < range.to; ++channel)
            sum += (net[channel] - amplitude * Shape(channel - centre)) * Slope(channel - centre);
        return sum / (amplitude * m_slopeSquares);
    }

    void Subtract(std::span<double> net, int centre, double amplitude) const {
        const TChannelRange range = ChannelsAround(net, centre, HalfWindow());
        for (int channel = range.from; channel < range.to; ++channel)
            net[channel] = std::max(net[channel] - std::trunc(amplitude * Shape(channel - centre)), 0.0);
    }

  private:
    double Slope(int offset) const { return 2 * m_decay * offset * Shape(offset); }

    std::vector<double> m_shape;
    double m_decay = 0;
    double m_shapeSquares = 0;
    double m_slopeSquares = 0;
};

} // namespace

static double WidthAtChannel(int channel, const TSpectrumCalibration& calibration) {
    return PeakWidthInChannels(EnergyFromChannel(channel, calibration.energy), calibration);
}

TPeakSearch SearchPeaks(const TSpectrum& spectrum, const TPeakSettings& settings) {
    auto [background, net] = PreparePeakArrays(spectrum, settings.stripFactor, 0);
    const int count = spectrum.ChannelCount();
    if (count == 0)
        return {};
    const double firstWidth = WidthAtChannel(1, spectrum.calibration);
    const double edge = std::trunc(EDGE_WIDTHS * firstWidth) + settings.stripFactor * firstWidth;
    const int last = BoundedIndex(count - 1 - edge, count);

    std::vector<TFoundPeak> peaks;
    CPeakTemplate shape;
    for (int channel = BoundedIndex(edge, count); channel <= last; ++channel) {
        if (net[channel] <= 0)
            continue;
        const double width = WidthAtChannel(channel, spectrum.calibration);
        if (!(std::abs(width) > 0 && std::abs(width) < count))
            continue;
        shape.Build(width);
        const double amplitude = shape.FitAmplitude(net, channel);
        if (amplitude < settings.minimalAmplitude ||
            amplitude < std::sqrt(background[channel] * settings.peakVsBackground))
            continue;
        const double shift = shape.FitShift(net, channel, amplitude);
        if (!(std::abs(shift) <= 1))
            continue;
        shape.Subtract(net, channel, amplitude);
        if (background[channel] < amplitude)
            peaks.push_back({channel + shift, amplitude});
        channel += shape.HalfWindow();
    }
    return {std::move(peaks), std::move(background)};
}
