#pragma once

#include "Model.h"

#include <optional>
#include <string>
#include <vector>

namespace simulator {

// How a simulation begins; OptionsHelp explains each.
struct TOptions {
    TModel model = Models().front();
    std::optional<int> firmware; // in place of the model's
    CProfile profile;
    std::vector<std::string> controls; // lines that are carried out first
    int rate = 115200;
    bool isLineTimed = false;
    bool tellsRefusals = true;
    double speed = 1;
    std::string link;
    std::string log;
};

// From the words of a command line; none, with the reason in `problem`, when one cannot be used.
std::optional<TOptions> ParseOptions(const std::vector<std::string>& words, std::string& problem);
std::string OptionsHelp();

} // namespace simulator
