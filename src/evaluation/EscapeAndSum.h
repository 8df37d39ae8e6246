#pragma once

#include "evaluation/ActiveTask.h"

// The detector's escape and sum parameters, from the spectrum of a stainless steel with molybdenum. The error is a text
// for the user.
TResult<TEscapeSumParams> DetermineEscapeAndSumCoefficients(const CAnalysisDocument& document,
                                                            const TActiveTask& active);

// Shows them, rounded, and when the user agrees gives them to the active product for both conditions.
void AdjustEscapeAndSumCoefficients(const TServices& services, const CAnalysisDocument& document);
