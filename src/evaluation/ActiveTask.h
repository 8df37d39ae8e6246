#pragma once

#include "analysis/AnalysisJob.h"
#include "services/Services.h"

// The processing settings of the active product, with all that they point to.
struct TActiveTask {
    TProcessingSettings settings;
    TAnalysisTask task;
};

// None after a failure, which the user was told.
std::optional<TActiveTask> PrepareActiveTask(const TServices& services);

// Saves the active product, if there is one. The user is told of a failure.
void SaveActiveProduct(const TServices& services);
