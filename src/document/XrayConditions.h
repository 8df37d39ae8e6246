#pragma once

#include "products/ProductSettings.h"
#include "spectrum/Spectrum.h"

// What is set for one measurement. Positions count from 0; -1 is not known.
struct TXrayConditions {
    double voltage = 0; // kV
    double current = 0; // µA
    int filter = 0;
    int collimator = 0;
    bool operator==(const TXrayConditions&) const = default;
};

// What the product wants, and what the spectrum was measured with.
TXrayConditions ReadXrayConditions(const CProductSettings& product, ECondition condition);
TXrayConditions XrayConditionsOf(const TSpectrum& spectrum);
