#include "device/StopRule.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <ranges>

std::span<const uint32_t> ChannelRange(std::span<const uint32_t> counts, int first, int last) {
    const int64_t begin = std::max(first, 0);
    const int64_t end = std::min<int64_t>(int64_t{last} + 1, std::ssize(counts));
    return begin < end ? counts.subspan(begin, end - begin) : std::span<const uint32_t>();
}

static TStopVerdict Compare(double value, double limit) {
    constexpr double SMALL_LIMIT = 1e-7;
    // Written so that a limit that is no number stops the tube.
    return {!(value < limit), limit > SMALL_LIMIT ? std::optional(100 * value / limit) : std::nullopt};
}

// A counter with its top bit set has gone wrong and counts as none.
static uint64_t SoundCount(uint32_t count) {
    return static_cast<int32_t>(count) < 0 ? 0 : count;
}

TStopVerdict JudgeStopRule(const TStopRule& rule, const TDeviceStatus& status, std::span<const uint32_t> counts,
                           const TChannelSettings& channels) {
    switch (rule.kind) {
    case EStopKind::LiveTime:
        return Compare(status.liveTime, rule.liveTime);
    case EStopKind::RealTime:
        return Compare(status.realTime, rule.realTime);
    case EStopKind::ChannelCount: {
        const std::span<const uint32_t> range = ChannelRange(counts, channels.lowCut, channels.highCut);
        const uint64_t highest = range.empty() ? 0 : std::ranges::max(range | std::views::transform(SoundCount));
        return Compare(static_cast<double>(highest), rule.channelCount);
    }
    case EStopKind::WindowSum: {
        const std::span<const uint32_t> window = ChannelRange(counts, rule.firstChannel, rule.lastChannel);
        const uint64_t sum = std::transform_reduce(window.begin(), window.end(), uint64_t{0}, std::plus(), SoundCount);
        const TStopVerdict verdict = Compare(static_cast<double>(sum), rule.windowSum);
        return verdict.isReached ? TStopVerdict{true, 100} : verdict;
    }
    case EStopKind::Never:
        return {};
    default:
        return {true};
    }
}
