#include "common/Numbers.h"
#include "spectrum/SpectrumOperations.h"
#include "spectrum/Statistics.h"

#include <algorithm>
#include <cmath>

namespace {

struct TWeightedSum {
    int64_t sum = 0;
    int64_t weight = 0;
};

} // namespace

// A value and its neighbours under a symmetric kernel; at the ends only what lies inside counts.
static TWeightedSum SumAround(std::span<const uint32_t> values, std::span<const int64_t> kernel, int centre) {
    const int reach = static_cast<int>(kernel.size() / 2);
    const int first = std::max(centre - reach, 0);
    const int last = std::min(centre + reach, static_cast<int>(values.size()) - 1);
    TWeightedSum total;
    for (int i = first; i <= last; ++i) {
        const int64_t weight = kernel[i - centre + reach];
        total.sum += values[i] * weight;
        total.weight += weight;
    }
    return total;
}

void SmoothSpectrumRange(TSpectrum& spectrum, TChannelRange range, double widthFactor, double extentFactor) {
    const int channelCount = spectrum.ChannelCount();
    range = {std::max(range.from, 0), std::min(range.to, channelCount)};
    if (range.IsEmpty())
        return;
    const double energy =
        spectrum.voltage != 0 ? spectrum.voltage / 2 : EnergyFromChannel(channelCount / 2, spectrum.calibration.energy);
    const double sigma = FwhmToSigma(CalibPeakWidthInChannels(energy, spectrum.calibration)) * widthFactor;
    const int reach = BoundedIndex(std::ceil(extentFactor * sigma), channelCount);

    std::array<int64_t, 2 * MAX_CHANNELS> kernel;
    for (int i = 0; i <= 2 * reach; ++i)
        kernel[i] = RoundToNearestInt(std::min(NormalDensity((i - reach) / sigma) / sigma * 2048, 1e6));

    std::array<uint32_t, MAX_CHANNELS> smoothed{};
    for (int channel = range.from; channel < range.to; ++channel) {
        const auto [sum, weight] =
            SumAround(spectrum.Counts(), {kernel.data(), static_cast<size_t>(2 * reach + 1)}, channel);
        smoothed[channel] = weight > 0 ? static_cast<uint32_t>((sum + weight / 2) / weight) : 0;
    }
    spectrum.counts = smoothed;
}
