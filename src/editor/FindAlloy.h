#pragma once

#include "editor/AlloyListData.h"
#include "platform/Settings.h"

#include <string>
#include <vector>

namespace Kez {

// An element with a range of mass fractions that must overlap the alloy's.
struct TCompositionCondition {
    int32_t atomicNumber;
    double minimum;
    double maximum;
};

// What alloys are looked for.
struct TFindAlloySettings {
    bool byComposition = false;
    std::vector<TCompositionCondition> conditions; // all must hold
    std::string text;
    bool wholeText = false;
    bool inNames = true;
    bool inDescriptions = false;
    bool inCompositions = false;
    bool inStandards = false;
    bool inCountries = false;

    bool operator==(const TFindAlloySettings&) const = default;
};

TFindAlloySettings LoadFindSettings(const CSettings& settings);
void StoreFindSettings(const TFindAlloySettings& find, CSettings& settings);

// Whether there is anything to look for, and somewhere to look.
bool IsValid(const TFindAlloySettings& find);

bool IsMatch(const TAlloyRow& row, const TFindAlloySettings& find);

} // namespace Kez
