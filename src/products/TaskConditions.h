#pragma once

#include "products/StandardSample.h"
#include "profile/ProfileLimits.h"

// Under which conditions a task takes a spectrum.

constexpr bool TaskUsesMainConditions(ETaskType task) {
    return task == TASK_MAIN || task == TASK_BOTH;
}

constexpr bool TaskUsesLightConditions(ETaskType task) {
    return task == TASK_LIGHT || task == TASK_BOTH;
}

constexpr bool TaskUsesCondition(ETaskType task, ECondition condition) {
    return condition == ECondition::Main ? TaskUsesMainConditions(task) : TaskUsesLightConditions(task);
}
