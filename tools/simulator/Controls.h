#pragma once

#include "Simulator.h"

#include <ostream>

namespace simulator {

// Carries out one line of those that ControlsHelp lists, like "lid open". What the line asks for, or why it cannot be
// done, is written to `output`.
bool Control(CSimulator& simulator, const std::string& line, std::ostream& output);
std::string ControlsHelp();

} // namespace simulator
