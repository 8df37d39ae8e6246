#pragma once

#include "platform/Result.h"
#include "xraydata/XRayDataSet.h"

#include <cstdint>

// Sets the intensities of an element's lines to what the pure element emits under the data set's excitation, against
// the main line of each series. Lines that cannot be excited keep theirs. The reference database stores them
// (RecomputeLineIntensities).
TStatus ComputeFpa100Intensities(TXRayDataSet& dataSet, int32_t number);
