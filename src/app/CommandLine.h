#pragma once

#include "products/Workplace.h"

#include <filesystem>
#include <span>
#include <string>
#include <vector>

// Wyv [--operator | --@home] [--RegressionCalibrationMode] [FILE...]
struct TCommandLine {
    ELaunchMode mode = ELaunchMode::Normal;
    bool opensRegression = false;
    std::vector<std::filesystem::path> files; // absolute
};

// The arguments after the program's name. Options are found anywhere in an argument and in any letter case; unknown
// ones are ignored. What does not begin with "-" is a file, as seen from the working folder.
TCommandLine ParseCommandLine(std::span<const std::string> arguments);
