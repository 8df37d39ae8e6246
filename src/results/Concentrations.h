#pragma once

#include "common/Elements.h"
#include "results/UnitTable.h"

#include <span>
#include <string>
#include <vector>

// A concentration as specification standards check it.
struct TMeasuredConcentration {
    int32_t number = 0;
    double concentration = 0;
    double uncertainty = 0;
    bool hasUncertainty = false;
    bool operator==(const TMeasuredConcentration&) const = default;
};

// Values of elements in one unit, like those that a user enters for what the instrument cannot measure: the value and
// its uncertainty.
struct TElementValueList {
    std::vector<TElementValuePair> items;
    std::string unit;
    bool operator==(const TElementValueList&) const = default;
};

// None when the units do not convert.
std::optional<TElementValueList> ConvertElementValues(const TElementValueList& list, std::string_view unit,
                                                      const CUnitTable& units);

struct TCoalAsh {
    double heavyFraction = -1; // -1: nothing was measured
    double temperature = 0;    // K; 0: not known
};

// The ash of coal from the contents of its elements; its melting temperature follows from acid and basic oxides with
// slope and intercept (°C).
TCoalAsh CoalAshIndices(std::span<const TElementValue> contents, double slope, double intercept);
