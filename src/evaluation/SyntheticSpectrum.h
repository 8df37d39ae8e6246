#pragma once

#include "evaluation/ActiveTask.h"
#include "periodic/ElementValuePairs.h"

class CWyvDoc;

// The spectrum that a sample of a given composition would give under the active product's conditions.

constexpr double DEFAULT_SYNTHETIC_FACTOR = 1e6;

struct TSyntheticSample {
    TElementValuePairs composition;           // mass fractions
    double factor = DEFAULT_SYNTHETIC_FACTOR; // of the counts; above 0
};

// The conditions that the product measures first, in words: "Synthetic (main conditions, 40 kV)".
std::string SyntheticSpectrumTitle(const CProductSettings& product);

// A minute under those conditions, with the channels and scales of `pattern`. The error is a text for the user.
TResult<TSpectrum> ModelSpectraFromComposition(const TSyntheticSample& sample, const TSpectrum& pattern,
                                               const CProductSettings& product, const TActiveTask& active);

// Replaces all that the document holds by the modelled spectrum, with the sample's elements marked. What is unsaved is
// offered for saving first. When the user cancels that, or after a failure, which is told, the document is as it was.
bool GenerateSyntheticSpectrum(CWyvDoc& document, const TSyntheticSample& sample);
