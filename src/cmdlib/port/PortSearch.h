#pragma once

#include "cmdlib/port/DevicePort.h"

#include <span>
#include <string_view>

// The ports whose bridges bear one of the descriptions, on their channel A, in the order of their numbers. `system` is
// where the kernel shows its devices ("/sys").
std::vector<TAttachedInstrument> FindFtdiDevices(std::span<const std::string_view> descriptions,
                                                 const std::filesystem::path& system);

// The environment variable WYV_INSTRUMENT_PORT names another port in place of theirs, like that of the simulated
// instrument.
std::vector<TAttachedInstrument> FindSpectrometers();
