#pragma once

#include "platform/Settings.h"
#include "results/AnalysisResult.h"

#include <span>

// One result that stands for several measurements of the same sample.

constexpr int32_t MAX_AVERAGING_COUNT = 99;

enum class EAveragingMode : int32_t { SpectraOnly = 1, Everything = 2 };

struct TAveragingSettings {
    int32_t count = 1; // of the measurements in one average; 1: no averaging
    EAveragingMode mode = EAveragingMode::Everything;
    bool operator==(const TAveragingSettings&) const = default;
};

// The program begins without averaging: who starts it may be another user, with single samples.
TAveragingSettings LoadAveragingSettings(const CSettings& settings);

// Spectra are added up. Concentrations are mean values, in which an element that a result lacks counts as 0; their
// uncertainty holds both the uncertainties of the results and the spread between them. A part whose results do not fit
// together fails with a text for the user, and the other parts are still averaged.
TExarResult AverageResults(const TAveragingSettings& settings, std::span<const TExarResult> results);

inline bool IsAverage(const TExarResult& result) {
    return result.documentInfo.seriesNumber == SERIES_AVERAGE;
}
