#pragma once

#include "products/ProductMethod.h"

// What product files keep of a method as named values.
CPropertyStore SaveMethodSettings(const CProductMethod& method);
// A value that is missing or has another size leaves the method's field unchanged, unless it can be derived from an
// older value.
void LoadMethodSettings(CProductMethod& method, const CPropertyStore& settings);
