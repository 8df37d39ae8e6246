#pragma once

#include "spectrum/Spectrum.h"

#include <array>
#include <span>
#include <vector>

// What the small picture of a spectrum shows: a range of channels, the fitted peaks as a band that stands on their
// background, and up to two marked channels.
class CPeakPicture {
  public:
    struct TChannel {
        double count = 0;
        double bandTop = 0; // 0: no band here
        double bandBottom = 0;
    };
    static constexpr double NO_MARKER = -1;

    // Without a band; the range stays as it was, as far as there are channels.
    void SetCounts(std::span<const uint32_t> counts);
    // From one channel to the other, in any order, and `margin` of their distance more on each side.
    void SetRange(double from, double to, double margin);
    void SetMarkers(double first, double second = NO_MARKER) { m_markers = {first, second}; }
    // Raises the band of a channel by a peak's height there. Where there is no band yet, it starts at the background.
    void AddToBand(int channel, double background, double height);

    TChannelRange Range() const { return m_range; }
    const TChannel& At(int channel) const { return m_channels[channel]; }
    // Only those above 0 are drawn.
    const std::array<double, 2>& Markers() const { return m_markers; }
    // The value at the upper edge.
    double FullScale() const;

  private:
    std::vector<TChannel> m_channels;
    TChannelRange m_range;
    std::array<double, 2> m_markers{NO_MARKER, NO_MARKER};
};
