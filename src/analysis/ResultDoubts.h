#pragma once

#include "analysis/ResultAssembly.h"
#include "products/Product.h"

// What speaks against the result of a run of these documents. The product is needed only for the kind Calibration.
TDoubts FindDoubts(const TProcessingRun& run, std::span<CAnalysisDocument* const> documents, const TAnalysisTask& task,
                   const CProduct* product);
