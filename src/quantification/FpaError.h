#pragma once

#include "platform/Result.h"

#include <cstdint>

// How a quantification ended.
enum class EFpaError : int32_t {
    None = 1,
    NoElements = 2,
    DuplicateElement = 3,
    BadLinks = 4,
    TooManyElements = 5,
    BadFixedConcentration = 6,
    BadEnergyScale = 7,
    NoDataSet = 8,
    VoltagesDiffer = 9,
    NothingToDivideBy = 10, // for the regression of a method
};

// Why there is no result, for the user.
TError MakeError(EFpaError code);
