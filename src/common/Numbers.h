#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

// Numbers as texts. The decimal sign is always "."; see platform/Text.h for the strict parsers.

std::string FormatDoubleFixed(double value, int decimals);
// The same, but halves go away from zero, as users expect it of a content like 0.25.
std::string FormatDoubleRounded(double value, int decimals);
// Without trailing zeros and without a "." at the end. Fields, settings and files keep six decimals.
std::string FormatDoubleTrimmed(double value, int decimals = 6);
// Like 1.23e4, with a mantissa from 1 to below 10.
std::string FormatScientific(double value, int decimals, std::string_view exponentMark = "e");

struct TValueWithUncertainty {
    std::string value;
    std::string uncertainty;
};

// Both rounded to the digits of the uncertainty that carry meaning.
TValueWithUncertainty FormatValueWithUncertainty(double value, double uncertainty, int significantDigits,
                                                 int maximumDecimals);

std::string BoolToText(bool value);
std::optional<bool> ParseBoolText(std::string_view text);

// Halves go away from zero in all of these.
double RoundToStep(double value, double step);
double RoundToSignificantDigits(double value, int digits);
int32_t RoundToNearestInt(double value); // clamped to 32 bits; 0 for what is no number

// 0.5 is added and the fraction dropped: above -0.5 halves go up, below it the result is one too high. Limits as in
// RoundToNearestInt. Peaks and pixels are found with it.
int32_t RoundToLong(double value);

// A real channel or position without its fraction as an index from 0 to count - 1; what is no number gives 0.
int32_t BoundedIndex(double position, int32_t count);

bool AreClose(double a, double b, double relativeTolerance, double absoluteTolerance);

struct TWeightedPoint {
    double x;
    double y;
    double weight;
};

struct TLine {
    double intercept;
    double slope;
};

// Least squares; none for fewer than two points or one x.
std::optional<TLine> FitWeightedLine(std::span<const TWeightedPoint> points);
