#pragma once

#include <string>
#include <string_view>

// How the windows of the calibration write numbers, units and paths.

// With up to six decimals, as many as seven characters have room for. No digit before the point is ever cut.
std::string FormatShortNumber(double value);

// An error, with its unit: three digits that carry meaning.
std::string FormatFitError(double error, std::string_view unitSymbol);

// The title of the unit with this symbol, and the same as it stands behind a value. An unknown unit keeps its symbol.
std::string GetUnitTitle(std::string_view symbol);
std::string GetUnitSuffix(std::string_view symbol);
