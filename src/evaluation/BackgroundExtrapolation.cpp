#include "evaluation/BackgroundExtrapolation.h"

#include "common/Numbers.h"
#include "document/WyvDoc.h"
#include "spectrum/SpectrumOperations.h"

static constexpr double STRIP_FACTOR = 1;
// The flank lies between these shares of the background's maximum.
static constexpr double FLANK_TOP = 0.12;
static constexpr double FLANK_BOTTOM = 0.05;

static constexpr int32_t GREEN = 0xC000;
static constexpr int32_t OLIVE = 0xC0C0;
static constexpr int32_t RED = 0xC0;

// From this channel on, the last one before the counts have fallen to the level.
static int FollowFlank(std::span<const uint32_t> counts, int channel, double level) {
    const int last = static_cast<int>(counts.size()) - 1;
    while (channel < last && counts[channel + 1] > level)
        ++channel;
    return std::min(channel, last);
}

std::optional<TBackgroundExtrapolation> ExtrapolateBackground(const TSpectrum& spectrum) {
    if (GetTotalCounts(spectrum) == 0)
        return std::nullopt;
    const int count = spectrum.ChannelCount();
    TBackgroundExtrapolation result{ComputeBackground(spectrum, {0, count}, STRIP_FACTOR).background, spectrum,
                                    spectrum};
    const std::span<const uint32_t> background = result.background.Counts();
    const int highest = FindMaxChannel(result.background, {0, count});
    const int first = FollowFlank(spectrum.Counts(), highest, FLANK_TOP * background[highest]);
    const int last = FollowFlank(spectrum.Counts(), first + 1, FLANK_BOTTOM * background[highest]);

    std::vector<TWeightedPoint> points;
    for (int channel = first; channel <= last; ++channel)
        points.push_back({static_cast<double>(channel), static_cast<double>(background[channel]), 1});
    const TLine line = FitWeightedLine(points).value_or(TLine{0, 0});
    if (line.slope != 0)
        result.zeroChannel = std::clamp(-line.intercept / line.slope, 0.0, count - 1.0);

    for (int channel = 0; channel < count; ++channel) {
        result.basis.counts[channel] = background[std::clamp(channel, first, last)];
        const int32_t onLine =
            channel <= result.zeroChannel ? RoundToNearestInt(line.intercept + line.slope * channel) : 0;
        result.slope.counts[channel] = channel < first ? background[first] : static_cast<uint32_t>(std::max(onLine, 0));
    }
    return result;
}

std::optional<int> ShowBackgroundExtrapolation(CWyvDoc& document) {
    const std::optional<TBackgroundExtrapolation> curves = ExtrapolateBackground(document.GetSpectrum());
    if (!curves)
        return std::nullopt;
    const double voltage = EnergyFromChannel(curves->zeroChannel, document.GetSpectrum().calibration.energy);
    document.AppendCompareSpectrum(MakeCompareSpectrum("background", curves->background, GREEN));
    document.AppendCompareSpectrum(MakeCompareSpectrum("basis", curves->basis, OLIVE));
    document.AppendCompareSpectrum(
        MakeCompareSpectrum(SafeFormat("end of background %.2f kV", voltage), curves->slope, RED));
    return RoundToNearestInt(curves->zeroChannel);
}
