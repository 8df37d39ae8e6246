#include "common/Numbers.h"

#include "platform/Text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

std::string FormatDoubleFixed(double value, int decimals) {
    decimals = std::clamp(decimals, 0, 1074); // no double has more decimals
    std::string text(std::numeric_limits<double>::max_exponent10 + 3 + decimals, '\0');
    const auto [end, error] =
        std::to_chars(text.data(), text.data() + text.size(), value, std::chars_format::fixed, decimals);
    text.resize(end - text.data());
    return text;
}

std::string FormatDoubleRounded(double value, int decimals) {
    return FormatDoubleFixed(RoundToStep(value, std::pow(10, -decimals)), decimals);
}

std::string FormatDoubleTrimmed(double value, int decimals) {
    std::string text = FormatDoubleFixed(value, decimals);
    if (text.find('.') != std::string::npos) {
        text.erase(text.find_last_not_of('0') + 1);
        if (text.back() == '.')
            text.pop_back();
    }
    return text;
}

static int DecimalExponent(double value) {
    return static_cast<int>(std::floor(std::log10(std::abs(value))));
}

std::string FormatScientific(double value, int decimals, std::string_view exponentMark) {
    if (!std::isfinite(value))
        return FormatDoubleFixed(value, decimals);
    double mantissa = 0;
    int exponent = 0;
    if (value != 0) {
        const double step = std::pow(10, -decimals);
        exponent = DecimalExponent(value);
        mantissa = RoundToStep(value / std::pow(10, exponent), step);
        if (std::abs(mantissa) > 10 - step / 2) {
            mantissa /= 10;
            exponent++;
        }
    }
    return FormatDoubleFixed(mantissa, decimals) + std::string(exponentMark) + std::to_string(exponent);
}

TValueWithUncertainty FormatValueWithUncertainty(double value, double uncertainty, int significantDigits,
                                                 int maximumDecimals) {
    if (!(uncertainty > 0) || !std::isfinite(uncertainty))
        return {FormatDoubleRounded(value, maximumDecimals), "0"};
    int decimals = significantDigits - 1 - DecimalExponent(uncertainty);
    // One digit alone would say too little about an uncertainty that begins with 1 or 2.
    if (significantDigits == 1 && uncertainty / std::pow(10, -decimals) < 2.5)
        decimals++;
    decimals = std::min(decimals, std::max(maximumDecimals, 0));
    const double step = std::pow(10, -decimals); // tens and more, too
    return {FormatDoubleFixed(RoundToStep(value, step), std::max(decimals, 0)),
            FormatDoubleFixed(RoundToStep(uncertainty, step), std::max(decimals, 0))};
}

std::string BoolToText(bool value) {
    return value ? "true" : "false";
}

std::optional<bool> ParseBoolText(std::string_view text) {
    for (const bool value : {false, true}) {
        if (EqualNoCase(text, BoolToText(value)))
            return value;
    }
    return std::nullopt;
}

double RoundToStep(double value, double step) {
    constexpr double BINARY_ERROR = 1e-9; // a half like 0.35 is stored a little too small
    return std::copysign(std::floor(std::abs(value / step) + 0.5 + BINARY_ERROR) * step, value);
}

double RoundToSignificantDigits(double value, int digits) {
    if (value == 0 || !std::isfinite(value))
        return value;
    // Dividing by a whole power of ten gives the nearest number, multiplying by its fraction does not.
    const int decimals = digits - 1 - DecimalExponent(value);
    const double scale = std::pow(10, std::abs(decimals));
    if (!std::isfinite(scale))
        return value;
    return decimals >= 0 ? std::round(value * scale) / scale : std::round(value / scale) * scale;
}

int32_t RoundToNearestInt(double value) {
    return std::isnan(value) ? 0 : static_cast<int32_t>(std::clamp<double>(std::round(value), INT32_MIN, INT32_MAX));
}

int32_t RoundToLong(double value) {
    return RoundToNearestInt(std::trunc(value + 0.5));
}

int32_t BoundedIndex(double position, int32_t count) {
    return std::isnan(position) || count < 1 ? 0 : static_cast<int32_t>(std::clamp<double>(position, 0, count - 1));
}

bool AreClose(double a, double b, double relativeTolerance, double absoluteTolerance) {
    const double difference = std::abs(a - b);
    return difference <= absoluteTolerance || difference <= relativeTolerance * std::max(std::abs(a), std::abs(b));
}

std::optional<TLine> FitWeightedLine(std::span<const TWeightedPoint> points) {
    if (points.size() < 2)
        return std::nullopt;
    double sw = 0, swx = 0, swy = 0, swxx = 0, swxy = 0;
    for (const auto& [x, y, weight] : points) {
        sw += weight;
        swx += weight * x;
        swy += weight * y;
        swxx += weight * x * x;
        swxy += weight * x * y;
    }
    if (AreClose(sw * swxx, swx * swx, 1e-6, 1e-8))
        return std::nullopt;
    const double determinant = sw * swxx - swx * swx;
    return TLine{(swxx * swy - swx * swxy) / determinant, (sw * swxy - swx * swy) / determinant};
}
