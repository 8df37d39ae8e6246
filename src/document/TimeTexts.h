#pragma once

#include "spectrum/AcquisitionTime.h"

#include <string>

// As the user's region writes them, but with the whole year and without seconds.
std::string FormatSpectrumDate(TLocalTime time);
std::string FormatSpectrumTime(TLocalTime time);
