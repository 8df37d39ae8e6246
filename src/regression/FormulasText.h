#pragma once

#include "common/ElementIndex.h"
#include "products/EceRegression.h"

#include <functional>

// Regression models as formulas that people read.

// The letter of the results, and that of a model's inputs.
constexpr const char* RESULT_LETTER = "C";
const char* InputLetter(bool usesFpaOutput);
// The sentence that explains the two letters.
std::string ExplainFormulaLetters(bool usesFpaOutput);

// "C(Cu) = +0.5*i(Cu)*i(Cu) +1.25*i(Cu) -0.02": squares, cross products, linear terms, the constant.
std::string FormatRegressionFormula(int32_t analyte, std::vector<TEceCell> cells, bool usesFpaOutput,
                                    const std::function<std::string(int32_t atomicNumber)>& labelOf);

// How each input is measured, with the factors of the accuracy control that are in use, and the formula of each
// analyte. Lines end with CR LF.
std::string BuildRegressionFormulasText(const TEceRegression& regression, const TElementFlags& acUse,
                                        const TElementValues& acCoeffs);
