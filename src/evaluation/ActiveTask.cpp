#include "evaluation/ActiveTask.h"

#include "analysis/Ids.h"
#include "products/ProductSession.h"

std::optional<TActiveTask> PrepareActiveTask(const TServices& services) {
    const CProductSettings& product = services.products.Registry().ActiveSettings();
    TProcessingSettings settings = ReadProcessingSettings(product);
    TResult<TAnalysisTask> task = BuildAnalysisTask(settings, product, services.products.Database());
    if (task)
        return TActiveTask{std::move(settings), std::move(*task)};
    services.questions.Tell({IDS_PROCESSING_NOT_PREPARED, {task.Error().text}});
    return std::nullopt;
}

void SaveActiveProduct(const TServices& services) {
    CProductRegistry& registry = services.products.Registry();
    if (CProduct* product = registry.ActiveProduct())
        services.products.Folder().SaveProduct(*product, registry);
}
