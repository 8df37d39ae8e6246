#pragma once

#include "results/AnalysisResult.h"

#include <span>
#include <vector>

// The results of one measurement, series or averaging cycle, as they are handed to the report.
//
// They belong to the caller and are edited in place: sample name, user fields, comment, extra elements, fineness and
// the mark "logged". They must neither move nor change while the report is open; a caller whose list may grow meanwhile
// hands over a copy.
struct TReportRun {
    std::span<TExarResult> results;
    // Of these results. The report then shows it alone, with a column for each of them.
    TExarResult* average = nullptr;
    // Empty columns for the measurements that the averaging cycle still lacks.
    int missingMeasurements = 0;

    bool separateSamples = false; // what is typed for the average stays out of the results
    bool logOnClose = false;
    bool sampleNameEditable = true;

    // The columns beside the average: the results, then null for each missing one. Empty without an average.
    std::vector<const TExarResult*> IndividualResults() const {
        std::vector<const TExarResult*> individuals;
        if (average) {
            for (const TExarResult& result : results)
                individuals.push_back(&result);
            individuals.resize(individuals.size() + std::max(missingMeasurements, 0));
        }
        return individuals;
    }

    // The results, then their average.
    std::vector<TExarResult*> All() const {
        std::vector<TExarResult*> all;
        for (TExarResult& result : results)
            all.push_back(&result);
        if (average)
            all.push_back(average);
        return all;
    }
};
