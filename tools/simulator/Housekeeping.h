#pragma once

#include "Acquisition.h"

#include <string>
#include <vector>

namespace simulator {

// Temperatures, °C
constexpr double CRYSTAL = -35;
constexpr double DETECTOR_CASE = 30;
constexpr double BOARD = 33;
double TubeCase(const CAcquisition& acquisition);

// -35 as B5: a sign bit, then tens and units.
uint8_t SignedBcd(double value);

// The eight readings of the analogue board, in the first generation's wiring or in today's.
std::string AdcBytes(const CAcquisition& acquisition, bool isFirstGeneration);

// The values that newer instruments describe themselves: the descriptions as they travel, 64 bytes each, and readings.
// Those after the usual ones are spare inputs; value N reads N volts.
constexpr size_t USUAL_OWN_VALUES = 10;
constexpr size_t MAX_OWN_VALUES = 62; // their readings fill a frame
std::string DescribeOwnValue(size_t index);
std::vector<int32_t> ReadOwnValues(const CAcquisition& acquisition, size_t count);

} // namespace simulator
