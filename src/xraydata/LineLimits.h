#pragma once

#include "platform/Database.h"

#include <cstdint>

// Where the borders between the passes of a dual measurement lie among the elements: the light pass measures what has
// its analytical line below the separation energy.
struct TLineLimits {
    bool Computed = false;       // FindLineLimits has run; before that no element belongs to the light pass
    double SeparationEnergy = 0; // keV
    int32_t KA1LimitZ = 0;       // the element with the highest KA1 line below the separation energy; 0: none
    int32_t LA1LimitZ = 0;
    int32_t KLBoundaryZ = 0; // the last of the elements from hydrogen on that are analysed by their K series

    bool IsKLineElement(int32_t number) const { return number < KLBoundaryZ; }
    // Whether the light pass measures the element.
    bool IsLineExcitable(int32_t number) const { return number < (IsKLineElement(number) ? KA1LimitZ : LA1LimitZ); }
};

// The series that a spectrum offers to mark for an element.
constexpr bool IsKSeriesShown(int32_t number) {
    return number < 93;
}
constexpr bool IsLSeriesShown(int32_t number) {
    return number >= 20;
}

TResult<TLineLimits> FindLineLimits(const CDatabase& database, double separationEnergy);
