#pragma once

#include "platform/Settings.h"

// What the program remembers of one instrument, in a section that bears its serial number.
CSettings InstrumentSettings(const CSettings& settings, std::string_view serial);

// In DEVICES_REGISTRY_PATH: the serial number of the instrument that the program was connected to last.
constexpr std::string_view LAST_DEVICE = "Last Device";
