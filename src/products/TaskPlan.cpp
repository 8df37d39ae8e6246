#include "products/TaskPlan.h"

#include <algorithm>

std::vector<ECondition> GetTaskConditions(const CProductSettings& settings) {
    switch (settings.GetEnum<ETaskType>(ESetting::TaskType)) {
    case TASK_LIGHT:
        return {ECondition::Light};
    case TASK_BOTH:
        return {ECondition::Main, ECondition::Light};
    default:
        return {ECondition::Main};
    }
}

ECondition GetFirstCondition(const CProductSettings& settings) {
    return GetTaskConditions(settings).front();
}

bool TakesPair(const CProductSettings& settings) {
    return GetTaskConditions(settings).size() > 1;
}

std::vector<int> GetTaskFilters(const CProductSettings& settings) {
    std::vector<int> filters;
    for (const ECondition condition : GetTaskConditions(settings))
        filters.push_back(settings.GetInt(ESetting::Filter, condition));
    return filters;
}

std::pair<double, double> GetTaskVoltages(const CProductSettings& settings) {
    const std::vector<ECondition> conditions = GetTaskConditions(settings);
    return std::minmax(settings.GetReal(ESetting::Voltage, conditions.front()),
                       settings.GetReal(ESetting::Voltage, conditions.back()));
}
