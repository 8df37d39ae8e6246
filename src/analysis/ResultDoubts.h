#pragma once

#include "analysis/ResultAssembly.h"
#include "products/Product.h"

// What speaks against the result of a run. The product is needed only for the kind Calibration.
TDoubts FindDoubts(const TProcessingRun& run, const CProduct* product);
