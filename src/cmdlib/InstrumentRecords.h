#pragma once

#include <array>
#include <cstdint>
#include <string>

// What the instrument tells and is told. Texts are its own bytes, in code page 1252.

enum class ELidState { Unknown, Open, Closed };

enum class EDAC { Original, T4 }; // the two families of high-voltage commands

struct TSpraxCoreState {
    uint16_t status = 0; // bits: 2 filter in place, 3 high voltage on, 5 lid or interlock closed, 8 temperatures ready,
                         // 9 collimator in place, 10 lid bit, 11 shutter in place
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

struct TSpraxCoreStabResult {
    uint8_t state = 0;    // 1 running, 11 in the window, 21 and 22 at the highest and lowest current, 23 time limit
                          // reached, 32 below the minimum rate, 31 and 34 failed
    uint8_t status = 0;   // bit 3: the stabilisation is valid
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
