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

std::string CompactPath(std::string_view path, const std::function<bool(std::string_view)>& fits) {
    const size_t headEnd = path.find('/');
    const size_t last = path.rfind('/');
    std::string text(path);
    for (size_t tail = headEnd; tail != last && !fits(text);) {
        tail = path.find('/', tail + 1);
        text = std::string(path.substr(0, headEnd)) + "/..." + std::string(path.substr(tail));
    }
    return text;
}
