#pragma once

#include "analysis/ResultAssembly.h"
#include "platform/Questions.h"
#include "products/ProductRegistry.h"

#include <span>

// From a measured document to its concentrations, when the user asks for them or a measurement has ended.

// What the processing works with beside the documents.
struct TProcessingContext {
    const CProductRegistry& products; // the active one says how
    CReferenceDatabase& database;
    CQuestions& questions;
};

// The kind of the result is that of the run: with all elements, with those marked in the document, or by the regression
// model of the product's current method. A document with a twin is processed together with it; both get the result and
// show it. A run that fails leaves the documents without a result; the error is a text for the user.
TStatus ProcessDocuments(CAnalysisDocument& document, EResultKind kind, const TProcessingContext& context);

// Computes without changing the documents. They are one document, or the main and the light one of a pair in this
// order. The product is needed only for the kind Calibration. The result points into the task, which must outlive it.
TResult<TProcessingRun> RunProcessingPipeline(std::span<CAnalysisDocument* const> documents, EResultKind kind,
                                              const CProduct* product, const TProcessingSettings& settings,
                                              const TAnalysisTask& task);
