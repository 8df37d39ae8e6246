#include "Housekeeping.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace simulator {

double TubeCase(const CAcquisition& acquisition) {
    return 26 + 4 * acquisition.Voltage() * acquisition.Current() / 1000;
}

uint8_t SignedBcd(double value) {
    const int magnitude = static_cast<int>(std::lround(std::abs(value)));
    return static_cast<uint8_t>((value < 0 ? 0x80 : 0) | magnitude / 10 << 4 | magnitude % 10);
}

std::string AdcBytes(const CAcquisition& acquisition, bool isFirstGeneration) {
    constexpr double COOLER = 2.1; // V
    constexpr double DETECTOR_VOLTAGE = 130;
    const double readings[2][7] = {
        {5 * 31, 3.3 * 30, 5 * 8, acquisition.Voltage() * 5.34, DETECTOR_VOLTAGE * 0.62, acquisition.Current() * 1.24,
         COOLER * 32},
        {12 * 6, 15 * 6, 15 * 6, DETECTOR_VOLTAGE * 0.648, 0, acquisition.Current() * 1.265, COOLER * 30.72},
    };
    std::string bytes;
    for (const double reading : readings[isFirstGeneration])
        bytes += static_cast<char>(std::clamp(std::lround(reading), 0L, 255L));
    return bytes + static_cast<char>(SignedBcd(CRYSTAL));
}

struct TOwnValue {
    const char* name;
    const char* unit; // in code page 1252
    float scale;
    int32_t decimals;
    bool isUnitAttached;
    bool isNewGroup;
    double (*read)(const CAcquisition& acquisition);
};

static double DeadTime(const CAcquisition& acquisition) {
    return acquisition.InputRate() > 0 ? 100 * (1 - acquisition.OutputRate() / acquisition.InputRate()) : 0;
}

constexpr TOwnValue OWN_VALUES[] = {
    {"Tube voltage", "kV", 0.01f, 1, false, true, [](const CAcquisition& a) { return a.Voltage(); }},
    {"Tube current",
     "\xB5"
     "A",
     0.01f, 1, false, false, [](const CAcquisition& a) { return a.Current(); }},
    {"Tube case",
     "\xB0"
     "C",
     0.1f, 1, true, false, TubeCase},
    {"Detector crystal",
     "\xB0"
     "C",
     0.1f, 1, true, true, [](const CAcquisition&) { return CRYSTAL; }},
    {"Detector case",
     "\xB0"
     "C",
     0.1f, 1, true, false, [](const CAcquisition&) { return DETECTOR_CASE; }},
    {"Board",
     "\xB0"
     "C",
     0.1f, 1, true, false, [](const CAcquisition&) { return BOARD; }},
    {"Input count rate", "cps", 1, 0, false, true, [](const CAcquisition& a) { return a.InputRate(); }},
    {"Output count rate", "cps", 1, 0, false, false, [](const CAcquisition& a) { return a.OutputRate(); }},
    {"Dead time", "%", 0.01f, 1, true, false, DeadTime},
    // A name as long as its field, without an end.
    {"Humidity beside the detector box", "%", 0.1f, 0, true, true, [](const CAcquisition&) { return 18.0; }},
};

static_assert(std::size(OWN_VALUES) == USUAL_OWN_VALUES);

std::string DescribeOwnValue(size_t index) {
    const std::string spareName = "Spare input " + std::to_string(index + 1);
    const TOwnValue spare{spareName.c_str(), "V", 1, 2, false, index == USUAL_OWN_VALUES, nullptr};
    const TOwnValue& value = index < USUAL_OWN_VALUES ? OWN_VALUES[index] : spare;
    std::string bytes(64, '\0');
    std::memcpy(bytes.data(), value.name, std::min<size_t>(32, std::strlen(value.name)));
    std::memcpy(bytes.data() + 32, &value.scale, 4);
    std::memcpy(bytes.data() + 40, &value.decimals, 4);
    std::memcpy(bytes.data() + 44, value.unit, std::min<size_t>(14, std::strlen(value.unit)));
    bytes[58] = value.isUnitAttached;
    bytes[59] = value.isNewGroup;
    return bytes;
}

std::vector<int32_t> ReadOwnValues(const CAcquisition& acquisition, size_t count) {
    std::vector<int32_t> readings;
    for (const TOwnValue& value : OWN_VALUES)
        readings.push_back(static_cast<int32_t>(std::lround(value.read(acquisition) / value.scale)));
    while (readings.size() < count)
        readings.push_back(static_cast<int32_t>(readings.size() + 1));
    return readings;
}

} // namespace simulator
