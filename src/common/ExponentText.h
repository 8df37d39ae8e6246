#pragma once

#include <string>

// Like "1.2345e-002". Other programs read such texts, and expect three digits in the exponent.
std::string FormatWithLongExponent(double value, int decimals);
