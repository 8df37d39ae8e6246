#pragma once

#include "analysis/ProcessingSettings.h"
#include "products/ReferenceDatabase.h"
#include "quantification/FpaError.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

// The data that the settings of a processing run refer to, loaded into memory: data sets, element parameters and
// backgrounds.

struct TAnalysisConditionTask {
    TEscapeSumParams escapeSum;
    std::shared_ptr<const TXRayDataSet> dataSet; // null: spectra of this condition cannot be processed
    TElementParameters elementParameters;        // in place of those in the data set
    std::shared_ptr<const TSpectrum> customBackground;
    TCustomBgNorm backgroundNorm; // NotSet: the background is found in the spectrum itself
};

struct TAnalysisTask {
    std::array<TAnalysisConditionTask, 2> conditions;
    // Here ConcCoef has a special meaning. For LIGHT_BALANCE it is the effective atomic number; for any other element
    // it is the coefficient in the other spectrum of a pair. 0 means not used.
    TElementParameters strangers;
    std::vector<TElementAssociation> associations;
    std::vector<TElementValuePair> spuriousIntensities;
    const THardwareProfile* profile = nullptr; // belongs to the product or the workplace

    const TAnalysisConditionTask& For(ECondition condition) const { return conditions[static_cast<size_t>(condition)]; }
};

// The settings may have been changed since they were read from the product; background and instrument are the
// product's. The error is a text for the user.
TResult<TAnalysisTask> BuildAnalysisTask(const TProcessingSettings& processing, const CProductSettings& product,
                                         CReferenceDatabase& database);
