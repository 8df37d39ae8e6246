#pragma once

#include <array>
#include <cstdint>
#include <string>

// What the instrument tells and is told. Texts are its own bytes, in code page 1252.

enum class ELidState { Unknown, Open, Closed };

enum class EDAC { Original, T4 }; // the two families of high-voltage commands

enum EStatusBit : uint16_t {
    STATUS_FILTER_IN_PLACE = 1 << 2,
    STATUS_HIGH_VOLTAGE = 1 << 3,
    STATUS_CLOSED = 1 << 5, // the lid, or the interlock
    STATUS_TEMPERATURES_READY = 1 << 8,
    STATUS_COLLIMATOR_IN_PLACE = 1 << 9,
    STATUS_LID_BIT = 1 << 10, // an open lid, on the instruments that signal it so
    STATUS_SHUTTER_IN_PLACE = 1 << 11,
};

struct TSpraxCoreState {
    uint16_t status = 0; // EStatusBit
    uint8_t secondStatus = 0;
    double realTime = 0; // s
    double liveTime = 0; // s
    int32_t countRate = 0;
    int32_t secondCounter = 0;
};

struct TDeviceTimers {
    uint32_t liveTime = 0; // 1/250 s
    uint32_t realTime = 0; // 1/250 s
};

struct TAdcReading {
    std::array<uint8_t, 8> raw{};
    uint32_t countRate = 0;
    uint32_t secondCounter = 0;
};

struct TSpraxCoreBatteryState {
    uint8_t flags = 0;
    uint8_t level = 0;
    uint16_t values[2] = {};
};

// Limits in whole degrees Celsius, -79 to 79.
struct TSpraxCoreUltimateTemperatures {
    int32_t tubeCase = 0;
    int32_t detectorCrystal = 0;
    int32_t detectorCase = 0;
};

struct TSpraxCoreFloatTemperatures {
    float values[4] = {}; // degrees Celsius: board, detector case, tube case, detector crystal
};

struct TSpraxCoreTubeStats {
    uint32_t counter1 = 0;
    uint32_t value1 = 0; // hundredths
    uint32_t counter2 = 0;
    uint32_t value2 = 0; // hundredths
    uint32_t counter3 = 0;
};

// Sent as it stands: rates in counts per second, times in ms, voltage in 10 V, currents in 10 nA.
struct TSpraxCoreStabParams {
    int32_t timeLimit = 0;
    int32_t minimumRate = 0;
    int32_t lowerRate = 0;
    int32_t upperRate = 0;
    int32_t targetRate = 0;
    int32_t voltage = 0;
    int32_t current = 0;
    int32_t lowestCurrent = 0;
    int32_t highestCurrent = 0;
    float factor = 1;
    int32_t stableTime = 0;
    float stableSpread = 0;
    uint8_t finalClear = 0;
    uint8_t unused[3] = {};
};
static_assert(sizeof(TSpraxCoreStabParams) == 52);

// Any other state is a failure.
enum EStabilizationState : uint8_t {
    STABILIZATION_RUNNING = 1,
    STABILIZATION_IN_WINDOW = 11,
    STABILIZATION_AT_HIGHEST_CURRENT = 21,
    STABILIZATION_AT_LOWEST_CURRENT = 22,
    STABILIZATION_TIME_LIMIT = 23,
    STABILIZATION_RATE_TOO_LOW = 32,
};

struct TSpraxCoreStabResult {
    uint8_t state = 0;    // EStabilizationState
    uint8_t status = 0;   // the low byte of the status word
    uint32_t current = 0; // 10 nA
};

// A test value that the instrument describes itself: shown is raw x scale + offset.
struct TSpraxCoreAdcT4ValueInfo {
    std::string name;
    float scale = 0;
    float offset = 0;
    int32_t decimals = 0;
    std::string unit;
    bool isUnitAttached = false; // no blank between number and unit
    uint8_t attribute = 0;
};

struct TSpraxChangerSpinnerStatus {
    int32_t changer = 0;
    int32_t secondChanger = 0;
    int32_t spinner = 0;
};
