#include "spectrum/Spectrum.h"

#include <cstring>

void CopySpectrumHeader(TSpectrum& target, const TSpectrum& source) {
    std::memcpy(static_cast<void*>(&target), &source, offsetof(TSpectrum, counts));
}

// The channel of an energy from 0 to the channel count. Beyond the turning point of a scale that bends down there is
// none: such an energy lies above every channel, and below them on a scale that bends up.
static double BoundedChannel(const TSpectrum& spectrum, double energy) {
    const TDoubleTriple& scale = spectrum.calibration.energy;
    const double channel = CalibChannelFromEnergy(energy, scale);
    const double last = spectrum.ChannelCount();
    if (std::isnan(channel))
        return scale.c2 < 0 ? last : 0;
    return std::clamp(channel, 0.0, last);
}

int ChannelIndexOfEnergy(const TSpectrum& spectrum, double energy) {
    return static_cast<int>(BoundedChannel(spectrum, energy));
}

int GetUsefulChannelCount(const TSpectrum& spectrum) {
    const int last = static_cast<int>(std::ceil(BoundedChannel(spectrum, spectrum.voltage)));
    return std::min(last + 1, spectrum.ChannelCount());
}

// The channels that real positions touch, within the spectrum.
static TChannelRange ChannelsBetween(double first, double last, int channelCount) {
    if (!std::isfinite(first) || !std::isfinite(last))
        return {};
    const double from = std::max(std::floor(first), 0.0);
    const double to = std::min(std::ceil(last) + 1, static_cast<double>(channelCount));
    return from < to ? TChannelRange{static_cast<int>(from), static_cast<int>(to)} : TChannelRange{};
}

TChannelRange ChannelWindowAround(double channel, double left, double right, int channelCount) {
    return ChannelsBetween(channel - left, channel + right, channelCount);
}

TChannelRange EnergyRangeToChannels(double from, double to, const TDoubleTriple& scale, int channelCount) {
    return ChannelsBetween(CalibChannelFromEnergy(from, scale), CalibChannelFromEnergy(to, scale), channelCount);
}
