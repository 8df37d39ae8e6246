#pragma once

#include "products/ProductSettings.h"

#include <utility>
#include <vector>

// What a measurement of a product needs of the instrument: the setting TaskType tells which spectra it takes.

std::vector<ECondition> GetTaskConditions(const CProductSettings& settings);
ECondition GetFirstCondition(const CProductSettings& settings);
bool TakesPair(const CProductSettings& settings);
// Filter indices from 0, in the order of the spectra.
std::vector<int> GetTaskFilters(const CProductSettings& settings);
// The lowest and the highest, in kV.
std::pair<double, double> GetTaskVoltages(const CProductSettings& settings);
