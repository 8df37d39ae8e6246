#pragma once

#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>

// A USB serial bridge, by what its maker wrote into it.
struct TFtdiDeviceInfo {
    std::filesystem::path port;
    std::string description;
    std::string serialNumber;
};

// The first port whose bridge bears one of the descriptions, on its channel A. `system` is where the kernel shows its
// devices ("/sys").
std::optional<TFtdiDeviceInfo> FindFtdiDevice(std::span<const std::string_view> descriptions,
                                              const std::filesystem::path& system);

// The port of the spectrometer; empty when there is none. The environment variable WYV_INSTRUMENT_PORT names another
// one, like that of the simulated instrument.
std::filesystem::path FindSpectrometerPort();
