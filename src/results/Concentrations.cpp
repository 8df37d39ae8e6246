#include "results/Concentrations.h"

std::optional<TElementValueList> ConvertElementValues(const TElementValueList& list, std::string_view unit,
                                                      const CUnitTable& units) {
    const std::optional<double> factor = units.GetConversionFactor(list.unit, unit);
    if (!factor)
        return std::nullopt;
    TElementValueList result{list.items, std::string(unit)};
    for (TElementValuePair& item : result.items) {
        item.value *= *factor;
        item.secondValue *= *factor;
    }
    return result;
}

TCoalAsh CoalAshIndices(std::span<const TElementValue> contents, double slope, double intercept) {
    double total = 0;
    double heavy = 0;
    double acid = 0;
    double base = 0;
    for (const auto& [number, value] : contents) {
        if (!(value > 0))
            continue;
        total += value;
        if (number > 10 && number != 15 && number != 16)
            heavy += value;
        if (number == 13 || number == 14)
            acid += value;
        if (number == 12 || number == 20 || number == 26)
            base += value;
    }
    return {.heavyFraction = total > 0 ? heavy / total : -1,
            .temperature = base > 0 ? intercept + slope * acid / base + 273.15 : 0};
}
