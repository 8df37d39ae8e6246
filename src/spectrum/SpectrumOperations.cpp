#include "spectrum/SpectrumOperations.h"

#include "common/Numbers.h"
#include "platform/Text.h"
#include "spectrum/Statistics.h"

#include <cmath>
#include <numeric>

int FindMaxChannel(const TSpectrum& spectrum, TChannelRange range) {
    const auto first = spectrum.counts.begin();
    return static_cast<int>(std::max_element(first + range.from, first + range.to) - first);
}

double InterpolateCounts(const TSpectrum& spectrum, double channel) {
    const std::span<const uint32_t> counts = spectrum.Counts();
    const double last = static_cast<double>(counts.size()) - 1;
    if (!(channel >= 0 && channel <= last))
        return 0;
    if (channel == last)
        return counts.back();
    const auto index = static_cast<size_t>(channel);
    const double below = counts[index];
    return below + (counts[index + 1] - below) * (channel - static_cast<double>(index));
}

TChannelRange ChannelsBetweenEnergies(double from, double to, const TDoubleTriple& scale, int channelCount,
                                      double rounding) {
    const auto channelOf = [&](double energy) {
        const double channel = ChannelFromEnergy(energy, scale);
        // A scale that bends down never reaches the energies above its turning point.
        const bool isAboveAll = std::isnan(channel) && scale.c2 < 0;
        return isAboveAll ? channelCount : BoundedIndex(channel + rounding, channelCount + 1);
    };
    return {channelOf(from), std::min(channelOf(to) + 1, channelCount)};
}

uint64_t SumCounts(std::span<const uint32_t> counts) {
    return std::accumulate(counts.begin(), counts.end(), uint64_t{0});
}

uint64_t GetTotalCounts(const TSpectrum& spectrum) {
    return SumCounts(spectrum.Counts());
}

uint32_t GetMaxCount(const TSpectrum& spectrum) {
    return spectrum.Counts().empty() ? 0 : std::ranges::max(spectrum.Counts());
}

uint64_t SumCountsInEnergyRange(const TSpectrum& spectrum, double from, double to) {
    const double first = std::round(CalibChannelFromEnergy(from, spectrum.calibration.energy));
    const double last = std::round(CalibChannelFromEnergy(to, spectrum.calibration.energy));
    if (!std::isfinite(first) || !std::isfinite(last))
        return 0;
    const double end = std::min<double>(last, spectrum.ChannelCount());
    const double begin = std::max(first, 0.0);
    if (begin >= end)
        return 0;
    return SumCounts(spectrum.Counts().subspan(static_cast<size_t>(begin), static_cast<size_t>(end - begin)));
}

TCountRates GetCountRates(const TSpectrum& spectrum) {
    const auto counts = static_cast<double>(GetTotalCounts(spectrum));
    const auto rateIn = [=](double time) { return time > 0 ? counts / time : 0; };
    return {rateIn(spectrum.liveTime), rateIn(spectrum.realTime)};
}

static constexpr const char* NORMALIZATION_NAMES[] = {"?", "0", "1", "LiveTime*Current", "Window"};

ESpectrumNormalization SpectrumNormalizationFromText(std::string_view name) {
    for (int kind = 1; kind < std::ssize(NORMALIZATION_NAMES); ++kind)
        if (EqualNoCase(name, NORMALIZATION_NAMES[kind]))
            return static_cast<ESpectrumNormalization>(kind);
    return ESpectrumNormalization::NotSet;
}

const char* SpectrumNormalizationName(ESpectrumNormalization kind) {
    const auto index = static_cast<size_t>(kind);
    return NORMALIZATION_NAMES[index < std::size(NORMALIZATION_NAMES) ? index : 0];
}

static double ScaleOfReference(const TSpectrum& spectrum, const TSpectrum& reference, const TCustomBgNorm& norm) {
    const auto counts = [&](const TSpectrum& of) {
        return static_cast<double>(SumCountsInEnergyRange(of, norm.minEnergy, norm.maxEnergy));
    };
    switch (norm.kind) {
    case ESpectrumNormalization::LiveTimeCurrent:
        return SafeDivide(spectrum.liveTime * spectrum.current, reference.liveTime * reference.current);
    case ESpectrumNormalization::Window:
        return SafeDivide(counts(spectrum), counts(reference));
    default:
        return 1;
    }
}

TBackgroundAndNet SubtractScaledSpectrum(const TSpectrum& spectrum, const TSpectrum* reference,
                                         const TCustomBgNorm& normalization) {
    TBackgroundAndNet parts;
    CopySpectrumHeader(parts.background, spectrum);
    parts.net = spectrum;
    if (!reference || normalization.kind == ESpectrumNormalization::NoReference)
        return parts;

    const double scale = ScaleOfReference(spectrum, *reference, normalization);
    const bool sameChannels =
        spectrum.channelCount == reference->channelCount && spectrum.calibration == reference->calibration;
    for (int channel = 0; channel < spectrum.ChannelCount(); ++channel) {
        const double counts =
            sameChannels
                ? reference->counts[channel]
                : InterpolateCounts(*reference,
                                    CalibChannelFromEnergy(EnergyFromChannel(channel, spectrum.calibration.energy),
                                                           reference->calibration.energy));
        const uint32_t scaled = RoundCount(counts * scale);
        parts.background.counts[channel] = scaled;
        parts.net.counts[channel] -= std::min(scaled, parts.net.counts[channel]);
    }
    return parts;
}
