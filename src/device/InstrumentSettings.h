#pragma once

#include "platform/Settings.h"

// What the program remembers of one instrument, in a section that bears its serial number.
CSettings InstrumentSettings(const CSettings& settings, std::string_view serial);
