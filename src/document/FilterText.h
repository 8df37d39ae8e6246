#pragma once

#include "profile/HardwareProfile.h"

// How users are told of the filter at a position, from 1. Empty when the instrument has no such position.
std::string FormatProfileFilterText(const THardwareProfile& profile, int position, bool longForm);
// "2 (Al 800 µm)" for position 2 of filters or collimators; empty for 0.
std::string FormatPosition(int position, std::string_view description);
