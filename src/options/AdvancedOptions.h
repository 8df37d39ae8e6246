#pragma once

#include "options/PropertyValue.h"

#include <span>

// The advanced settings of a product's processing as rows of a property grid. Some rows exist only in the maker's mode.
TPropertyItems BuildAdvPeakSearchItems(const CProductSettings& settings);
// Stores the rows that differ from the settings.
void ApplyAdvPeakSearchItems(CProductSettings& settings, const TPropertyItems& items);

// The rows that return to their defaults when the product gets another instrument profile.
std::span<const int> GetDefaultRefreshSettingIds();
