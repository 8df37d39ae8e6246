#pragma once

#include "spectrum/AcquisitionTime.h"

#include <string>

// As the user's region writes them, but with the whole year and without seconds.
std::string FormatSpectrumDate(TLocalTime time);
std::string FormatSpectrumTime(TLocalTime time);
// The same everywhere, as every spreadsheet takes it for a date: "2026-12-26 20:07".
std::string FormatSpectrumTimeStamp(TLocalTime time);
// "01:02:05"; parts of a second are dropped.
std::string FormatDuration(double seconds);
