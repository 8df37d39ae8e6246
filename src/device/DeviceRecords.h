#pragma once

#include "xraydata/Atmosphere.h"

#include <chrono>
#include <cstdint>
#include <optional>

enum class EDeviceTask { Main, LightElements };

// How trials of the collimator drive end.
enum class EDriveTrials { Keep, TakeBack };

// The instrument's state at one moment. What an instrument does not report has no value.
struct TDeviceStatus {
    std::optional<bool> isClosed;          // nothing is open, whatever the instrument has
    std::optional<bool> isLidClosed;       // instruments with a lid
    std::optional<bool> isInterlockClosed; // instruments without one
    std::optional<bool> isLidBitSet;       // instruments that signal an open lid by a bit of its own
    std::optional<bool> areTemperaturesReady;
    std::optional<bool> isHighVoltageOn;
    std::optional<bool> isFilterInPlace;
    std::optional<bool> isCollimatorInPlace;
    std::optional<bool> isShutterInPlace;

    int32_t countRate = 0;     // pulses a second at the detector
    int32_t secondCounter = 0; // those that get through the electronics
    double realTime = 0;       // s
    double liveTime = 0;       // s

    // Old instruments give counters and times by commands of their own. When one fails, the last known values stay,
    // and this counts the readings in a row to which that has happened.
    int missedReadings = 0;
    static constexpr int TOO_MANY_MISSED = 3;
};

// What is stored with a spectrum besides counts and times. Temperatures are in K; 0: not known.
struct TSnapshotExtras {
    double detectorTemperature = 0;
    double processorTemperature = 0;
    TAtmosphere atmosphere;
};

struct TDeviceSnapshot {
    TDeviceStatus status;
    TSnapshotExtras extras;
};

// The defaults hold where the instrument's profile says nothing.
struct TDeviceTimings {
    std::chrono::milliseconds countRateReady{410};
    std::chrono::milliseconds tubeColdReady{2500};
    std::chrono::milliseconds tubeHotReady{1000};

    // For the instrument's own stabilisation; a negative time (ms) forbids it.
    int32_t stableTime = 425;
    double stableSpread = 0.14;
    bool isFinalClear = false;
};

// How long the tube has worked, in three bands of voltage.
struct TTubeStatistics {
    uint32_t seconds[3] = {};
    double limits[2] = {}; // kV, between the bands

    uint64_t TotalSeconds() const { return uint64_t{seconds[0]} + seconds[1] + seconds[2]; }
};

// The spectrum's channels. Those below the low cut and from the high cut on are read as 0.
struct TChannelSettings {
    int count = 0;
    int lowCut = 0;
    int highCut = 0;
};
