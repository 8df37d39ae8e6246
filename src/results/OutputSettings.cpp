#include "results/OutputSettings.h"

#include <cmath>

void TReportOutputSettings::ChangeUnit(std::string_view unit, const CUnitTable& units) {
    const double factor = units.GetConversionFactorOrOne(settingsUnit, unit);
    settingsUnit = unit;
    hideBelow *= factor;
    for (auto& [number, limit] : hideElementsBelow)
        limit *= factor;
}

bool TReportOutputSettings::IsSameEffect(const TReportOutputSettings& other) const {
    return reportPrecision == other.reportPrecision && hideBelowUncertainty == other.hideBelowUncertainty &&
           settingsUnit == other.settingsUnit && hideBelow == other.hideBelow &&
           hideElementsBelow == other.hideElementsBelow && scaleOthersAfterHide == other.scaleOthersAfterHide;
}

double TReportOutputSettings::GetElementFactor(int32_t number) const {
    const auto limit = hideElementsBelow.find(number);
    return limit == hideElementsBelow.end() ? 0 : limit->second;
}

double DecimalStep(int decimals) {
    return std::pow(10, -decimals);
}
