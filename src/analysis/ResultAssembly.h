#pragma once

#include "analysis/AnalysisJob.h"
#include "analysis/EceEvaluation.h"
#include "results/AnalysisResult.h"
#include "results/OutputSettings.h"

#include <optional>
#include <string_view>

// What a processing run has found, and how.
struct TProcessingRun {
    EResultKind kind = EResultKind::Empty;
    TAnalysisJob job;
    TElementList markedElements; // when no others were looked for
    TFpaResults results;
    ERecalibrationClass recalibration = ERecalibrationClass::Unknown;

    std::optional<TEceRegression> regression; // only of a calibration
    TEceValues regressionInputs;
    bool isPureFpa = false; // all elements were looked for, not only those of the product
};

// Mass fractions, unless a regression model gives another unit.
std::string UnitOfResult(const std::optional<TEceRegression>& regression);

// The result that documents and reports keep: with associated elements, acid-etch correction, the output rules of the
// product, and the fineness of precious metals.
TExarResult BuildAnalysisResult(const TProcessingRun& run, const TProcessingSettings& settings,
                                const CProductSettings& product);

// Sets small values to 0, with their limit in place of the uncertainty, and brings the others back to the total when
// the settings say so. What was measured stays in the rows, as verdicts rest on it. The reports will show the
// concentrations in `measurementUnit`.
void ApplyResultOutputSettings(TResultConcentrations& concentrations, std::string_view measurementUnit,
                               const TReportOutputSettings& output);
