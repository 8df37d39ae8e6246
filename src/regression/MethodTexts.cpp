#include "regression/MethodTexts.h"

#include "common/Numbers.h"
#include "results/UnitTable.h"

#include <algorithm>
#include <cmath>

std::string FormatShortNumber(double value) {
    static constexpr size_t WIDTH = 7;
    const std::string text = FormatDoubleFixed(value, 6);
    const size_t point = text.find('.');
    return text.substr(0, point >= WIDTH - 1 ? point : WIDTH);
}

std::string FormatFitError(double error, std::string_view unitSymbol) {
    static constexpr int MOST_DECIMALS = 6;
    const double magnitude = std::floor(std::log10(std::abs(error)));
    const int decimals = std::isfinite(magnitude) ? std::clamp(2 - static_cast<int>(magnitude), 0, MOST_DECIMALS) : 0;
    return FormatDoubleFixed(error, decimals) + " " + GetUnitTitle(unitSymbol);
}

std::string GetUnitTitle(std::string_view symbol) {
    const TUnit* unit = GetUnitTable().FindUnit(symbol);
    return unit ? unit->title : std::string(symbol);
}

std::string GetUnitSuffix(std::string_view symbol) {
    const TUnit* unit = GetUnitTable().FindUnit(symbol);
    return (unit ? unit->Separator() : " ") + GetUnitTitle(symbol);
}
