#pragma once

#include "device/TestValues.h"

// What a monitor window shows: two columns with the same number of lines.
struct TMonitorText {
    std::string labels;
    std::string values;
};

// An empty line stands before each block of values. None when there is no value.
std::optional<TMonitorText> FormatTestValues(const TTestValues& reading);
TMonitorText FormatTubeStatistics(const TTubeStatistics& statistics);
