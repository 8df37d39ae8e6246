#pragma once

#include "analysis/AnalysisDocument.h"
#include "analysis/AnalysisTask.h"
#include "products/TaskPlan.h"
#include "quantification/FpaSolver.h"

#include <memory>
#include <span>
#include <vector>

// From settings to a job of the quantification.

struct TAnalysisSpectrum {
    TSpectrum spectrum;
    TXRayDataSet dataSet; // with the voltage and the coefficients of this run
    ECondition condition = ECondition::Main;
};

// A job of the quantification together with the spectra and data sets that it points to. The task that it was made from
// must outlive it.
struct TAnalysisJob {
    TFpaInput input;
    std::vector<std::unique_ptr<TAnalysisSpectrum>> spectra; // in the order of the job, the main one first
};

// The elements that are looked for when a product names none. LIGHT_BALANCE asks for a balance.
TElementList DefaultProcessingElements(ETaskType task);
TElementList ProcessingElementList(const TProcessingSettings& settings, ETaskType task);
// Element indices as atomic numbers.
TElementList ElementsFromIndices(std::span<const TElementIndex> indices);

// The document's spectrum with its task number set, as the quantification needs it.
TSpectrum FillSpectrumFromDocument(const CAnalysisDocument& document);

// Adds a spectrum with its data set, background, gas path and calibration elements. Fails when the settings name no
// X-ray data for the condition.
TStatus AddAnalysisSpectrum(TAnalysisJob& job, const TSpectrum& spectrum, ECondition condition,
                            const TProcessingSettings& settings, const TAnalysisTask& task);
// The same with the data set alone: the background is found in the spectrum itself, and nothing is corrected.
TStatus AddPlainAnalysisSpectrum(TAnalysisJob& job, const TSpectrum& spectrum, ECondition condition,
                                 const TProcessingSettings& settings, const TAnalysisTask& task);
// Adds the elements, each with the spectrum that it is measured in, and the balance, the associations and the links of
// a pair. Call it after all spectra have been added.
void AddAnalysisElements(TAnalysisJob& job, const TElementList& elements, const TProcessingSettings& settings,
                         const TAnalysisTask& task);

TFpaSettings FpaSettingsFromProcessing(const TProcessingSettings& settings);
TRecalibrationOptions RecalibrationFromProcessing(const TProcessingSettings& settings);
