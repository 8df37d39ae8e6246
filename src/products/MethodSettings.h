#pragma once

#include "products/ProductMethod.h"

// What product files keep of a method as named values.
CPropertyStore SaveMethodSettings(const CProductMethod& method);
// What is missing or has another size stays as it is in the method, but for values that follow from older ones.
void LoadMethodSettings(CProductMethod& method, const CPropertyStore& settings);
