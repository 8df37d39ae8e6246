#pragma once

#include "spectrum/Spectrum.h"
#include "spectrum/SpectrumCorrections.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

// The first channel with the highest count; the range must not be empty.
int FindMaxChannel(const TSpectrum& spectrum, TChannelRange range);
// The channels from that of one energy to that of another, both included, as far as the spectrum has them. `rounding`
// is added before the fractions of the channels are dropped.
TChannelRange ChannelsBetweenEnergies(double from, double to, const TDoubleTriple& scale, int channelCount,
                                      double rounding = 0);
// Between two channels; 0 outside the spectrum.
double InterpolateCounts(const TSpectrum& spectrum, double channel);
uint64_t SumCounts(std::span<const uint32_t> counts);
uint64_t GetTotalCounts(const TSpectrum& spectrum);
// Of the highest channel.
uint32_t GetMaxCount(const TSpectrum& spectrum);
uint64_t SumCountsInEnergyRange(const TSpectrum& spectrum, double from, double to);

struct TCountRates {
    double perLiveTime = 0; // 1/s; 0 when the time is not known (0 or -1)
    double perRealTime = 0;
};
TCountRates GetCountRates(const TSpectrum& spectrum);

// By the names of the settings, without regard to case; the name of NotSet is "?".
ESpectrumNormalization SpectrumNormalizationFromText(std::string_view name);
const char* SpectrumNormalizationName(ESpectrumNormalization kind);

// A spectrum taken apart, both parts on its own channels and with its conditions. The net part is nowhere negative.
struct TBackgroundAndNet {
    TSpectrum background;
    TSpectrum net;
};

// The background is the scaled reference; without one (null) it is 0.
TBackgroundAndNet SubtractScaledSpectrum(const TSpectrum& spectrum, const TSpectrum* reference,
                                         const TCustomBgNorm& normalization);

// The background under the peaks, by stripping: in several passes every channel that stands out from its neighbours at
// `stripFactor` peak widths is lowered to their mean. A factor of 0 or less finds none. Channels outside the range are
// 0 in both parts.
TBackgroundAndNet ComputeBackground(const TSpectrum& spectrum, TChannelRange range, double stripFactor);

// Smooths the range with a kernel of `widthFactor` times the peak width, cut at `extentFactor` of its standard
// deviations. Channels outside the range become 0.
void SmoothSpectrumRange(TSpectrum& spectrum, TChannelRange range, double widthFactor, double extentFactor);
