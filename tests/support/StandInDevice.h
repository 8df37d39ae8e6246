#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

// What the stand-in for the link library serves.
struct TStandInDevice {
    std::filesystem::path folder; // with the folder "files" and the settings "registry.db"; empty: none is connected
    // Answers calls into the device's program; none: there is no such function.
    std::function<std::optional<std::string>(const std::string& library, const std::string& function,
                                             std::string_view input)>
        program;

    std::string failingFunction; // of the link library; it and all later calls fail

    int calls = 0;         // that went over the link
    int failingCall = 0;   // counted from 1; 0: none
    bool recovers = false; // the calls after the failing one work again
};
