#pragma once

#include <string_view>

// Reports a mistake of the program itself, such as a control number that its dialog does not have. The text goes to the
// error output and fails the running test. The program goes on, because ending it could cost a measurement.
void ReportDefect(std::string_view what);
