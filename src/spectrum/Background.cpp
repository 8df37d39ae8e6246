#include "spectrum/SpectrumOperations.h"

#include <algorithm>
#include <numbers>

// The half widths for stripping, in whole channels. A width of 0, or one that reaches beyond the spectrum, strips
// nothing.
using TStripWidths = std::array<int, MAX_CHANNELS>;

static void ScaleWidths(std::span<const double> peakWidths, double factor, TStripWidths& widths) {
    for (size_t channel = 0; channel < peakWidths.size(); ++channel) {
        // With the arguments in this order, NaN becomes 0.
        const double width = std::min(std::max(0.0, peakWidths[channel] * factor), double{MAX_CHANNELS});
        const int whole = static_cast<int>(width);
        widths[channel] = whole + (width - whole >= 0.5);
    }
}

// By more than four standard deviations of the counts.
static bool StandOut(int64_t counts, int64_t neighbours) {
    const int64_t excess = 2 * counts - neighbours;
    // The product may pass 64 bits.
    return excess > 0 && 16.0 * static_cast<double>(counts) < static_cast<double>(excess) * static_cast<double>(excess);
}

// In a short measurement no channel of a weak peak stands out alone, but all of them do together.
static bool IsOnWeakPeak(std::span<const uint32_t> counts, TChannelRange range, int channel, int width, int halfPeak) {
    static constexpr uint32_t MOST_HIDDEN = 4; // counts that never stand out, even beside empty channels
    if (counts[channel] == 0 || counts[channel] > MOST_HIDDEN || channel - width - halfPeak < range.from ||
        channel + width + halfPeak >= range.to)
        return false;
    int64_t own = 0;
    int64_t neighbours = 0;
    for (int i = channel - halfPeak; i <= channel + halfPeak; ++i) {
        own += counts[i];
        neighbours += int64_t{counts[i - width]} + counts[i + width];
    }
    return StandOut(own, neighbours);
}

// Lowers every channel that stands out from its two neighbours at the half width to their mean. A lowered channel is
// seen by those after it.
static void StripOnce(std::span<uint32_t> counts, TChannelRange range, TChannelRange stripped,
                      const TStripWidths& widths, const TStripWidths& halfPeaks) {
    for (int channel = stripped.from; channel <= stripped.to; ++channel) {
        const int width = widths[channel];
        if (width < 1 || channel - width < range.from || channel + width >= range.to)
            continue;
        const int64_t neighbours = int64_t{counts[channel - width]} + counts[channel + width];
        if (StandOut(counts[channel], neighbours) || IsOnWeakPeak(counts, range, channel, width, halfPeaks[channel]))
            counts[channel] = std::min(counts[channel], static_cast<uint32_t>((neighbours + 1) / 2));
    }
}

// The channels that have both neighbours, first and last; the ends of the range where none has.
static TChannelRange FindStripped(TChannelRange range, const TStripWidths& widths) {
    TChannelRange stripped = {range.from + 1, range.to - 2};
    while (stripped.from < range.to &&
           (widths[stripped.from] < 1 || stripped.from - widths[stripped.from] < range.from))
        ++stripped.from;
    if (stripped.from == range.to)
        stripped.from = range.from;
    while (stripped.to >= stripped.from && (widths[stripped.to] < 1 || stripped.to + widths[stripped.to] >= range.to))
        --stripped.to;
    if (stripped.to < stripped.from)
        stripped.to = range.to - 1;
    return stripped;
}

static void StripPeaks(TSpectrum& spectrum, TChannelRange range, double factor) {
    std::array<double, MAX_CHANNELS> peakWidths;
    for (int channel = 0; channel < range.to; ++channel)
        peakWidths[channel] = PeakWidthAtChannel(channel, spectrum.calibration);
    const std::span<const double> used(peakWidths.data(), range.to);

    TStripWidths widths;
    TStripWidths halfPeaks;
    ScaleWidths(used, factor, widths);
    ScaleWidths(used, 0.5, halfPeaks);
    const TChannelRange stripped = FindStripped(range, widths);
    for (int pass = 1; pass <= 14; ++pass) {
        if (pass >= 7) {
            factor /= std::numbers::sqrt2;
            ScaleWidths(used, factor, widths);
        }
        StripOnce(spectrum.counts, range, stripped, widths, halfPeaks);
    }
}

TBackgroundAndNet ComputeBackground(const TSpectrum& spectrum, TChannelRange range, double stripFactor) {
    TBackgroundAndNet parts;
    CopySpectrumHeader(parts.background, spectrum);
    CopySpectrumHeader(parts.net, spectrum);
    range = {std::max(range.from, 0), std::min(range.to, spectrum.ChannelCount())};
    if (range.IsEmpty())
        return parts;
    if (!(stripFactor > 0 && spectrum.calibration.energy.c1 > 0)) {
        parts.net = spectrum;
        return parts;
    }
    parts.background.counts = spectrum.counts;
    StripPeaks(parts.background, range, stripFactor);
    SmoothSpectrumRange(parts.background, range, 0.25, 0.25);
    for (int channel = range.from; channel < range.to; ++channel) {
        const uint32_t counts = spectrum.counts[channel];
        parts.net.counts[channel] = counts - std::min(counts, parts.background.counts[channel]);
    }
    return parts;
}
