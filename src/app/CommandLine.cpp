#include "app/CommandLine.h"

#include "platform/Text.h"

#include <algorithm>

TCommandLine ParseCommandLine(std::span<const std::string> arguments) {
    const auto has = [arguments](std::string_view option) {
        return std::ranges::any_of(
            arguments, [option](const std::string& argument) { return ToLower(argument).find(option) != option.npos; });
    };
    TCommandLine line;
    line.mode = has("--operator") ? ELaunchMode::Operator : has("--@home") ? ELaunchMode::Home : ELaunchMode::Normal;
    line.opensRegression = has("--regressioncalibrationmode");
    for (const std::string& argument : arguments) {
        std::error_code error;
        if (!argument.empty() && !argument.starts_with('-'))
            line.files.push_back(std::filesystem::absolute(argument, error));
    }
    return line;
}
