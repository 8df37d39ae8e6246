#pragma once

#include "results/UnitTable.h"
#include "xraydata/ElementSelection.h"

#include <map>
#include <string>

// What of a result a product's reports show, and how.
struct TReportOutputSettings {
    int reportPrecision = 3;    // decimals
    bool smartDecimals = false; // as many as the uncertainty allows instead
    int uncertaintyDigits = 1;  // with smart decimals
    bool hideUncertainty = false;
    bool hideBelowUncertainty = false;
    std::string settingsUnit;                    // of the limits below
    double hideBelow = 0;                        // 0: none
    std::map<int32_t, double> hideElementsBelow; // an element's own limit
    bool scaleOthersAfterHide = false;
    TElementList fixedElements; // always listed
    bool sortFixed = false;
    bool showOtherFound = false; // beside the fixed elements
    bool printDetectionLimits = true;
    TElementList hiddenElements; // never listed
    bool operator==(const TReportOutputSettings&) const = default;

    // Converts the limits. They keep their numbers when the units do not convert.
    void ChangeUnit(std::string_view unit, const CUnitTable& units);
    // Whether both hide and scale the same; what only changes the look of a report is left out.
    bool IsSameEffect(const TReportOutputSettings& other) const;
    // An element's own limit, 0 without one.
    double GetElementFactor(int32_t number) const;
};

// 10 to the power -decimals.
double DecimalStep(int decimals);
