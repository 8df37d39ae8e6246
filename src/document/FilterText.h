#pragma once

#include "profile/HardwareProfile.h"

// How users are told of the filter at a position, from 1. Empty when the instrument has no such position.
std::string FormatProfileFilterText(const THardwareProfile& profile, int position, bool longForm);
