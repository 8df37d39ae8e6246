#include "cmdlib/port/PortSearch.h"

#include "platform/Files.h"
#include "platform/Text.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

constexpr std::string_view SPECTROMETERS[] = {"Sprax Spectrometer", "Sprax Spectrometer with Aux PS"};

// The kernel's devices nest: a port lies in an interface, that in the USB device. Attributes are files of one line.
static std::optional<std::string> FindAttribute(std::filesystem::path device, const char* name) {
    for (; device.has_relative_path(); device = device.parent_path()) {
        if (const TResult<std::string> text = ReadWholeFile(device / name))
            return std::string(TrimText(*text));
    }
    return std::nullopt;
}

std::optional<TFtdiDeviceInfo> FindFtdiDevice(std::span<const std::string_view> descriptions,
                                              const std::filesystem::path& system) {
    std::error_code error;
    std::vector<std::string> ports;
    for (const auto& entry : std::filesystem::directory_iterator(system / "class/tty", error)) {
        if (entry.path().filename().string().starts_with("ttyUSB"))
            ports.push_back(entry.path().filename());
    }
    // "ttyUSB10" comes after "ttyUSB9".
    std::sort(ports.begin(), ports.end(),
              [](const auto& a, const auto& b) { return std::pair(a.size(), a) < std::pair(b.size(), b); });

    for (const std::string& port : ports) {
        const std::filesystem::path device = std::filesystem::canonical(system / "class/tty" / port / "device", error);
        if (error || FindAttribute(device, "bInterfaceNumber") != "00")
            continue;
        const std::string description = FindAttribute(device, "product").value_or("");
        if (std::find(descriptions.begin(), descriptions.end(), description) != descriptions.end())
            return TFtdiDeviceInfo{"/dev/" + port, description, FindAttribute(device, "serial").value_or("")};
    }
    return std::nullopt;
}

std::filesystem::path FindSpectrometerPort() {
    const char* named = std::getenv("WYV_INSTRUMENT_PORT");
    if (named && *named)
        return named;
    const std::optional<TFtdiDeviceInfo> device = FindFtdiDevice(SPECTROMETERS, "/sys");
    return device ? device->port : std::filesystem::path();
}
