#pragma once

#include "spectrum/EnergyScale.h"
#include "xraydata/Atmosphere.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <type_traits>

constexpr int MAX_CHANNELS = 4096;

// The values of TSpectrum::task, which are the numbers of the tasks in the instrument's profile.
enum ESpectrumTask : uint8_t { SPECTRUM_TASK_NOT_RECORDED = 0, SPECTRUM_TASK_MAIN = 1, SPECTRUM_TASK_LIGHT = 2 };
// The values of TSpectrum::dppSlot: the pulse processor has one set of settings for spectra measured through a filter
// and one for those without.
enum EDppSlot : uint8_t { DPP_SLOT_NOT_RECORDED = 0, DPP_SLOT_FILTERED = 1, DPP_SLOT_UNFILTERED = 2 };

// A measured spectrum with its conditions. The handheld analyser sends and receives it byte for byte, so the layout is
// fixed; a channel count from outside may be anything, Counts() never leaves the record.
struct TSpectrum {
    // These four hold a position counted from 1, or 0 when it was not recorded.
    uint8_t dppSlot = 0; // EDppSlot
    uint8_t task = 0;    // ESpectrumTask
    uint8_t filter = 0;
    uint8_t collimator = 0;
    double current = 0;             // of the tube, uA
    double voltage = 0;             // of the tube, kV
    double realTime = 0;            // s
    double liveTime = 0;            // s
    double detectorTemperature = 0; // K; 0 is not recorded
    double dppTemperature = 0;      // K; 0 is not recorded
    TAtmosphere atmosphere;
    TSpectrumCalibration calibration;
    uint32_t channelCount = 0;
    std::array<uint32_t, MAX_CHANNELS> counts{};

    int ChannelCount() const { return static_cast<int>(std::min<uint32_t>(channelCount, MAX_CHANNELS)); }
    std::span<const uint32_t> Counts() const { return {counts.data(), static_cast<size_t>(ChannelCount())}; }
    std::span<uint32_t> Counts() { return {counts.data(), static_cast<size_t>(ChannelCount())}; }
};
static_assert(std::is_trivially_copyable_v<TSpectrum> && std::is_standard_layout_v<TSpectrum>);
static_assert(sizeof(TSpectrum) == 16528);
static_assert(offsetof(TSpectrum, current) == 8 && offsetof(TSpectrum, dppTemperature) == 48);
static_assert(offsetof(TSpectrum, atmosphere) == 56 && offsetof(TSpectrum, calibration) == 88);
static_assert(offsetof(TSpectrum, channelCount) == 136 && offsetof(TSpectrum, counts) == 140);

// Everything but the counts.
void CopySpectrumHeader(TSpectrum& target, const TSpectrum& source);

// Channels from `from` up to, not including, `to`.
struct TChannelRange {
    int from = 0;
    int to = 0;
    bool IsEmpty() const { return from >= to; }
};

// The channel that an energy falls into: 0 below the first, the channel count above the last.
int ChannelIndexOfEnergy(const TSpectrum& spectrum, double energy);

// The channels that a window touches, within the channel count; empty when it lies outside or is no number.
TChannelRange ChannelWindowAround(double channel, double left, double right, int channelCount);
TChannelRange EnergyRangeToChannels(double from, double to, const TDoubleTriple& scale, int channelCount);

// Channels that the tube voltage can reach.
int GetUsefulChannelCount(const TSpectrum& spectrum);
