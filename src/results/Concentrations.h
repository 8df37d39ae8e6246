#pragma once

#include "common/Elements.h"
#include "results/UnitTable.h"

#include <span>
#include <string>
#include <vector>

// What is known of an element's content, as specification standards check it.
struct TMeasuredConcentration {
    int32_t number = 0;
    double concentration = 0;
    double uncertainty = 0; // the detection limit when the concentration is 0
    bool hasUncertainty = false;
    bool isMeasured = true; // false: nobody has looked for the element
    bool operator==(const TMeasuredConcentration&) const = default;

    // A content below its uncertainty may be anything from 0 up to that.
    bool IsSure() const { return !hasUncertainty || concentration >= uncertainty; }
    double Lowest() const { return IsSure() ? concentration : 0; }
    double Highest() const { return IsSure() ? concentration : uncertainty; }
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
