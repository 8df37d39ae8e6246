#include "device/Stabilization.h"

#include "common/Numbers.h"
#include "device/IntRingBuffer.h"
#include "device/UsbDevice.h"

#include <algorithm>

using namespace std::chrono_literals;
using std::chrono::milliseconds;

constexpr auto STATUS_PERIOD = 125ms;

// What is wrong with the request.
static std::optional<EStabilizationOutcome> ValidateStabilizationRequest(const TStabilizationRequest& request) {
    if (request.timeLimit == 0ms)
        return EStabilizationOutcome::TimeLimit;
    const bool isValid = request.minimumRate <= request.lowerBound && request.lowerBound < request.target &&
                         request.target < request.upperBound && request.lowestCurrent < request.highestCurrent;
    return isValid ? std::nullopt : std::optional(EStabilizationOutcome::InvalidRequest);
}

static TStabilizationResult ResultOf(uint8_t state) {
    constexpr std::pair<EStabilizationState, EStabilizationOutcome> OUTCOMES[] = {
        {STABILIZATION_IN_WINDOW, EStabilizationOutcome::InWindow},
        {STABILIZATION_AT_HIGHEST_CURRENT, EStabilizationOutcome::AtHighestCurrent},
        {STABILIZATION_AT_LOWEST_CURRENT, EStabilizationOutcome::AtLowestCurrent},
        {STABILIZATION_TIME_LIMIT, EStabilizationOutcome::TimeLimit},
        {STABILIZATION_RATE_TOO_LOW, EStabilizationOutcome::RateTooLow},
    };
    for (const auto& [known, outcome] : OUTCOMES) {
        if (state == known)
            return {true, outcome};
    }
    return {};
}

static TStabilizationResult RunDeviceStabilization(CUsbDevice& device, const TStabilizationRequest& request,
                                                   const std::stop_token& stop) {
    constexpr auto POLL_PERIOD = 50ms;
    // No stop rule is watched meanwhile, so an instrument that never ends must not keep the tube on.
    constexpr auto GRACE = 5s;
    const TDeviceTimings timings = device.Traits().timings;
    const auto hundredths = [](double value) { return RoundToLong(value * 100); };
    if (!device.Library().STABILIZE({
            .timeLimit = static_cast<int32_t>(request.timeLimit.count()),
            .minimumRate = RoundToLong(request.minimumRate),
            .lowerRate = RoundToLong(request.lowerBound),
            .upperRate = RoundToLong(request.upperBound),
            .targetRate = RoundToLong(request.target),
            .voltage = hundredths(device.TubeVoltage()),
            .current = hundredths(device.TubeCurrent()),
            .lowestCurrent = hundredths(request.lowestCurrent),
            .highestCurrent = hundredths(request.highestCurrent),
            .stableTime = timings.stableTime,
            .stableSpread = static_cast<float>(timings.stableSpread),
            .finalClear = timings.isFinalClear,
        }))
        return {};

    const CInstrumentPort::TTime start = device.Now();
    CInstrumentPort::TTime lastPoll = start;
    CInstrumentPort::TTime lastCheck = start;
    while (device.Since(start) < request.timeLimit + GRACE && device.Wait(POLL_PERIOD - device.Since(lastPoll), stop)) {
        lastPoll = device.Now();
        const std::optional<TSpraxCoreStabResult> progress = device.Library().GET_STABILIZATION_STATUS();
        if (!progress)
            return {};
        device.StoreTubeSettings(device.TubeVoltage(), progress->current / 100.0);
        if (!(progress->status & STATUS_HIGH_VOLTAGE))
            return {};
        if (device.Since(lastCheck) >= STATUS_PERIOD) {
            lastCheck = device.Now();
            if (device.CheckFaults() != EDeviceError::None)
                return {};
        }
        if (progress->state != STABILIZATION_RUNNING)
            return ResultOf(progress->state);
    }
    return {};
}

// Reads the status again and again, paced by how long a reading takes, so that the last one ends when the time is up.
// None: a reading failed, or a stop was requested.
static std::optional<TDeviceStatus> WaitReadingStatus(CUsbDevice& device, milliseconds time, CIntRingBuffer& durations,
                                                      const std::stop_token& stop) {
    const CInstrumentPort::TTime start = device.Now();
    std::optional<TDeviceStatus> status;
    for (;;) {
        const milliseconds reading = durations.IsEmpty() ? STATUS_PERIOD : milliseconds(durations.TrimmedMean());
        const milliseconds left = time - device.Since(start);
        if (status && left <= reading / 2)
            return status;
        const bool isRestTooShort = left > STATUS_PERIOD && left - STATUS_PERIOD < reading * 3 / 4;
        if (!device.Wait((isRestTooShort ? left : std::min(left, STATUS_PERIOD)) - reading, stop))
            return std::nullopt;

        const CInstrumentPort::TTime before = device.Now();
        status = device.ReadStatus();
        if (!status || status->missedReadings >= TDeviceStatus::TOO_MANY_MISSED)
            return std::nullopt;
        durations.Add(static_cast<int32_t>(device.Since(before).count()));
    }
}

static bool IsInWindow(double rate, const TStabilizationRequest& request, bool isFirstPass) {
    constexpr double NARROWING = 0.8; // a rate that is just inside at first is worth one correction
    constexpr double MARGIN = 0.5;
    const double share = isFirstPass ? NARROWING : 1;
    return rate >= request.target - share * (request.target - request.lowerBound) - MARGIN &&
           rate <= request.target + share * (request.upperBound - request.target) + MARGIN;
}

// The current by count rate is taken as a line through the newest reading and the best earlier one.
static TStabilizationResult RunSoftwareStabilization(CUsbDevice& device, const TStabilizationRequest& request,
                                                     const std::stop_token& stop) {
    constexpr double CURRENT_OF_NO_COUNTS = -0.5; // µA
    constexpr size_t TIMED_READINGS = 10;
    const auto sampleOf = [&](double rate, double current) {
        return TWeightedPoint{rate, current, 1 / (std::abs(rate - request.target) + 1)};
    };
    const TDeviceTimings timings = device.Traits().timings;
    const CInstrumentPort::TTime start = device.Now();
    CIntRingBuffer durations(TIMED_READINGS);
    TWeightedPoint best = sampleOf(0, CURRENT_OF_NO_COUNTS);

    for (bool isFirstPass = true;; isFirstPass = false) {
        const std::optional<TDeviceStatus> status = WaitReadingStatus(device, timings.countRateReady, durations, stop);
        if (!status)
            return {};
        const bool isFresh = status->missedReadings == 0;
        const double rate = status->countRate;
        if (isFresh && IsInWindow(rate, request, isFirstPass))
            return {true, EStabilizationOutcome::InWindow};
        if (device.Since(start) >= request.timeLimit)
            return {true, EStabilizationOutcome::TimeLimit};
        if (!isFresh || (rate < request.minimumRate && isFirstPass))
            continue;
        if (rate < request.minimumRate)
            return {true, EStabilizationOutcome::RateTooLow};

        const double current = device.TubeCurrent();
        const TWeightedPoint newest = sampleOf(rate, current);
        const std::optional<TLine> line = FitWeightedLine(std::array{newest, best});
        if (!line)
            return {true, EStabilizationOutcome::FitFailed};
        if (newest.weight > best.weight)
            best = newest;

        const double wanted = RoundToLong((line->intercept + line->slope * request.target) * 100) / 100.0;
        if (wanted > current && current >= request.highestCurrent)
            return {true, EStabilizationOutcome::AtHighestCurrent};
        if (wanted < current && current <= request.lowestCurrent)
            return {true, EStabilizationOutcome::AtLowestCurrent};
        // A current that was not taken shows in the next reading. Counts of two currents must not be mixed.
        device.SetTubeCurrent(std::clamp(wanted, request.lowestCurrent, request.highestCurrent));
        if (!WaitReadingStatus(device, timings.tubeHotReady, durations, stop) || !device.ClearBuffer())
            return {};
    }
}

TStabilizationResult StabilizeCountRate(CUsbDevice& device, const TStabilizationRequest& request,
                                        const std::stop_token& stop) {
    if (const std::optional<EStabilizationOutcome> refusal = ValidateStabilizationRequest(request))
        return {false, *refusal};
    if (stop.stop_requested())
        return {};
    const TInstrumentTraits traits = device.Traits();
    const bool isByInstrument =
        request.stabilizer == EStabilizer::InstrumentIfAble && traits.canStabilize && traits.timings.stableTime >= 0;
    return isByInstrument ? RunDeviceStabilization(device, request, stop)
                          : RunSoftwareStabilization(device, request, stop);
}
