#include "view/EnergyAxis.h"

#include "common/Numbers.h"

namespace {

struct TEnergyStep {
    double leastSpan; // keV
    int hundredths;   // of a keV
    int decimals;
};

} // namespace

static constexpr TEnergyStep STEPS[] = {{30, 200, 0}, {10, 100, 0}, {3, 50, 1}, {1, 10, 1}, {0.3, 5, 2}, {0.1, 1, 2}};
static constexpr int LARGEST_STEP = 5000; // hundredths of a keV
static constexpr int NUMBER_GAP = 4;      // pixels

std::vector<TAxisTick> ComputeEnergyTicks(const TPlotGeometry& geometry, TChannelSpan visible,
                                          const TDoubleTriple& scale,
                                          const std::function<int(const std::string&)>& textWidth) {
    const double lastEnergy = EnergyFromChannel(visible.last, scale);
    const double span = lastEnergy - EnergyFromChannel(visible.first, scale);
    const auto step = std::ranges::find_if(STEPS, [span](const TEnergyStep& row) { return span >= row.leastSpan; });
    if (step == std::end(STEPS))
        return {};

    const auto channelOf = [&](double hundredths) { return ChannelFromEnergy(hundredths / 100, scale); };
    const int room = textWidth(FormatDoubleFixed(lastEnergy, step->decimals)) + NUMBER_GAP;
    int hundredths = step->hundredths;
    while (!(geometry.width * (channelOf(2 * hundredths) - channelOf(hundredths)) / geometry.channels > room)) {
        hundredths *= 2;
        if (hundredths > LARGEST_STEP)
            return {};
    }

    const TChannelSpan drawn = geometry.ChannelsIn(geometry.box);
    const double first = std::max(std::floor(EnergyFromChannel(drawn.first, scale) * 100 / hundredths), 0.0);
    std::vector<TAxisTick> ticks;
    for (int i = 0; i <= geometry.box.width(); ++i) { // no scale, however odd, has more ticks than pixels
        const double energy = (first + i) * hundredths;
        const double channel = channelOf(energy);
        if (!(channel <= drawn.last) || geometry.X(channel) > geometry.box.right())
            break;
        if (geometry.X(channel) >= geometry.box.left())
            ticks.push_back({channel, FormatDoubleFixed(energy / 100, step->decimals)});
    }
    return ticks;
}
