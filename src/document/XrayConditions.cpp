#include "document/XrayConditions.h"

#include "profile/ProfileAccess.h"

TXrayConditions ReadXrayConditions(const CProductSettings& product, ECondition condition) {
    const int filter = product.GetInt(ESetting::Filter, condition);
    // The product may have been set up for another kind of instrument.
    const bool isShared = IsFilteringCollimatorChanger(product.Workplace().GetCurrentProfile());
    return {product.GetReal(ESetting::Voltage, condition), product.GetReal(ESetting::Current, condition), filter,
            isShared ? filter : product.GetInt(ESetting::Collimator, condition)};
}

TXrayConditions XrayConditionsOf(const TSpectrum& spectrum) {
    return {spectrum.voltage, spectrum.current, spectrum.filter - 1, spectrum.collimator - 1};
}
