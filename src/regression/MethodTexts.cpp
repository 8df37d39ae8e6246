#include "regression/MethodTexts.h"

#include "common/Numbers.h"
#include "results/UnitTable.h"

std::string FormatShortNumber(double value) {
    static constexpr size_t WIDTH = 7;
    const std::string text = FormatDoubleFixed(value, 6);
    const size_t point = text.find('.');
    return text.substr(0, point >= WIDTH - 1 ? point : WIDTH);
}

std::string GetUnitTitle(std::string_view symbol) {
    const TUnit* unit = GetUnitTable().FindUnit(symbol);
    return unit ? unit->title : std::string(symbol);
}

std::string GetUnitSuffix(std::string_view symbol) {
    const TUnit* unit = GetUnitTable().FindUnit(symbol);
    return (unit ? unit->Separator() : " ") + GetUnitTitle(symbol);
}
