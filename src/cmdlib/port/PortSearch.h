#pragma once

#include <filesystem>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// A USB serial bridge, by what its maker wrote into it.
struct TFtdiDeviceInfo {
    std::filesystem::path port;
    std::string description;
    std::string serialNumber;
};

// The ports whose bridges bear one of the descriptions, on their channel A, in the order of their numbers. `system` is
// where the kernel shows its devices ("/sys").
std::vector<TFtdiDeviceInfo> FindFtdiDevices(std::span<const std::string_view> descriptions,
                                             const std::filesystem::path& system);

// The ports of the spectrometers. The environment variable WYV_INSTRUMENT_PORT names another one in their place, like
// that of the simulated instrument.
std::vector<std::filesystem::path> FindSpectrometerPorts();
