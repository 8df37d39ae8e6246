#pragma once

#include "device/DeviceRecords.h"

#include <span>

// Any other number stops at once, too.
enum class EStopKind { LiveTime, RealTime, ChannelCount, WindowSum, Never, AtOnce };

// When the device thread ends a measurement by itself. Only the limit of the kind counts.
struct TStopRule {
    EStopKind kind = EStopKind::LiveTime;
    double liveTime = 0;     // s
    double realTime = 0;     // s
    double channelCount = 0; // in any one channel from the low cut to the high cut
    double windowSum = 0;
    int firstChannel = 0; // of the window, both included
    int lastChannel = 0;
};

struct TStopVerdict {
    bool isReached = false;
    std::optional<double> progress; // percent; none where the rule has no measure for it
};

TStopVerdict JudgeStopRule(const TStopRule& rule, const TDeviceStatus& status, std::span<const uint32_t> counts,
                           const TChannelSettings& channels);

// The counts of the channels from first to last, both included, as far as the spectrum has them.
std::span<const uint32_t> ChannelRange(std::span<const uint32_t> counts, int first, int last);
