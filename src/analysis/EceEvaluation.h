#pragma once

#include "common/ElementValues.h"
#include "products/EceRegression.h"
#include "quantification/FpaSolver.h"

#include <vector>

// Concentrations by the regression model of a method, on top of a quantification.

// An intensity or a concentration. `background` is what the noise below the line amounts to: of a concentration its
// detection limit.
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
// An analyte that was not measured has zeros.
TEceValues ExtractEceIntensities(const TEceRegression& regression, double unitFactor, const TFpaInput& job,
                                 const TFpaResults& results, const TFpaSettings& settings);

// The values of the inputs by element index; 0 for elements that are no analytes.
TElementValues ValuesByElement(const TEceRegression& regression, const TEceValues& inputs);

// The first analyte of this element that has a polynomial; null when the model does not tell its concentration.
const TEceAnalyte* FindEceModel(const TEceRegression& regression, int32_t atomicNumber);

// The concentrations, in the model's unit.
TEceValues ApplyEceRegression(const TEceRegression& regression, const TEceValues& inputs);

// Puts the concentrations in the place of those that the quantification found, scales all to the model's total and
// brings the associated elements up to date. A model of concentrations leaves mass fractions there, and elements
// without a model as they were; a model of intensities its own unit, and 0 for the others.
void StoreEceResults(const TEceRegression& regression, double unitFactor, const TEceValues& concentrations,
                     TFpaResults& results);
