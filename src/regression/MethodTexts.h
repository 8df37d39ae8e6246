#pragma once

#include <functional>
#include <string>
#include <string_view>

// How the windows of the calibration write numbers, units and paths.

// With up to six decimals, as many as seven characters have room for. No digit before the point is ever cut.
std::string FormatShortNumber(double value);

// The title of the unit with this symbol, and the same as it stands behind a value. An unknown unit keeps its symbol.
std::string GetUnitTitle(std::string_view symbol);
std::string GetUnitSuffix(std::string_view symbol);

// The path with as few of its first folders replaced by "..." as makes it fit; all of them when nothing fits.
std::string CompactPath(std::string_view path, const std::function<bool(std::string_view)>& fits);
