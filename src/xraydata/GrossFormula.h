#pragma once

#include "common/Elements.h"
#include "platform/Result.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Compounds that stand for one of their elements in results, like Al2O3 for aluminium.

// The elements of a formula with their counts; none for a text that is no formula. Every symbol needs a count: Si1O2.
// An empty text has no elements.
std::optional<std::vector<TElementValue>> ParseGrossFormula(std::string_view formula);

// An element that is not measured but belongs to the composition: Amount, or with a master Factor times the
// master's mass + Amount.
struct TElementAssociation {
    int32_t AtomicNumber = 0;
    int32_t Master = 0; // 0: none
    double Factor = 0;
    double Amount = 0;
    bool operator==(const TElementAssociation&) const = default;
};

// An element and the compound that is reported in its place; the formula may be empty.
struct TElementCompound {
    int32_t AtomicNumber = 0;
    double Weight = 0; // g/mol
    std::string Formula;
};

// The other elements of every compound, each compound's together. The error is a text for the user.
TResult<std::vector<TElementAssociation>> BuildAssociations(const std::vector<TElementCompound>& elements);
