#pragma once

#include <optional>
#include <string_view>

// The value of an arithmetic expression; none when it has a mistake or its value is not finite.
//
// It knows + - * / and % (remainder), ^, parentheses, the constants e and pi, and the functions abs, acos, asin, atan,
// atan2, ceil, cos, cosh, exp, fac, floor, ln, log and log10 (both to the base 10), ncr, npr, pow, sin, sinh, sqrt, tan
// and tanh. Templates rely on two rules that differ from those of school: powers are taken from the left (2^3^2 is 64),
// and a sign belongs to its number (-2^2 is 4). Of several expressions between commas the last one counts.
//
// "()" is a value that is missing. It adds nothing to a sum of others; all else that needs it has no value.
std::optional<double> EvaluateFormula(std::string_view expression);
