#pragma once

#include "common/ElementValues.h"
#include "products/EceRegression.h"
#include "quantification/FpaSolver.h"

#include <optional>
#include <vector>

// Concentrations by the regression model of a method, on top of a quantification.

// An intensity or a concentration. `background` is the noise of the background below the line, in the same unit; for a
// concentration that is its detection limit.
struct TEceValue {
    double value = 0;
    double uncertainty = 0;
    double background = 0;
};

// In the order of the model's analytes.
using TEceValues = std::vector<TEceValue>;

// Runs the quantification as far as the model needs it and takes its inputs. `unitFactor` turns a mass fraction into
// the model's unit. After a failure the inputs are as they were.
EFpaError CalculateEceIntensities(const TEceRegression& regression, double unitFactor, const TFpaInput& job,
                                  const TFpaSettings& settings, TRecalibrationOptions& recalibration,
                                  TFpaResults& results, TEceValues& inputs);
// An analyte that was not measured has zeros. None when there is nothing to divide an intensity by.
std::optional<TEceValues> ExtractEceIntensities(const TEceRegression& regression, double unitFactor,
                                                const TFpaInput& job, const TFpaResults& results,
                                                const TFpaSettings& settings);

// The values of the inputs by element index; 0 for elements that are no analytes.
TElementValues ValuesByElement(const TEceRegression& regression, const TEceValues& inputs);

// The first analyte of this element whose polynomial takes an intensity or a content; null when the model does not tell
// its concentration. A constant alone says the same of every sample.
const TEceAnalyte* FindEceModel(const TEceRegression& regression, int32_t atomicNumber);

// The concentrations, in the model's unit. One that takes an input which was not measured has zeros, also as its limit.
TEceValues ApplyEceRegression(const TEceRegression& regression, const TEceValues& inputs);

// Replaces the concentrations that the quantification found by those of the model, scales all to the model's total and
// updates the associated elements. If the model works on concentrations, the results are mass fractions, elements
// without a polynomial keep their values, and the light elements take what is left. If it works on intensities, the
// results are in the model's unit and those elements become 0.
void StoreEceResults(const TEceRegression& regression, double unitFactor, const TEceValues& concentrations,
                     TFpaResults& results);
