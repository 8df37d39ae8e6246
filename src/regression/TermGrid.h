#pragma once

#include "products/ProductMethod.h"

#include <span>
#include <string>
#include <vector>

// The terms of an analyte as a square grid. Each row and each column stands for an input (an atomic number, or 0 for
// the constant 1), and each cell for the product of two.

struct TTermCell {
    bool ticked = false;     // the term was fitted or, where there is no fit, it is allowed
    std::string coefficient; // a term of two different inputs stands in two cells, each with half of it
    bool operator==(const TTermCell&) const = default;
};

// The inputs from the first row to the last. Without a fit: the constant, then the elements. With one: the inputs of
// its terms by their largest coefficients, whatever the sign, then the others by their numbers.
std::vector<int> OrderGridInputs(std::span<const TElementIndex> elements, const TAnalyteFit* fit);

// Row by row. They show the fit if there is one, else the allowed terms if there are any; both may be null.
std::vector<TTermCell> BuildTermCells(std::span<const int> inputs, const CTermMatrix* allowed, const TAnalyteFit* fit);
