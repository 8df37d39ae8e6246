#pragma once

#include "platform/SettingNames.h"

// Names of the user's settings that one module writes and another reads.

// In PROPERTIES_SECTION.
constexpr const char* DEFAULT_CHANNEL_COUNT = "Default ChNumber";
constexpr const char* LOW_CUT_CHANNEL = "LLD";
constexpr const char* HIGH_CUT_CHANNEL = "ULD";
constexpr const char* SHOW_ERRORS_WARNING = "Not enough errors warning";

constexpr const char* CALIBRATIONS_SECTION = "Calibrations";
constexpr const char* SHOW_CALIBRATION_INSTRUCTIONS = "Show dialogs";
