#pragma once

#include <optional>
#include <string>
#include <vector>

class CProduct;
class CProductMethod;
class CReferenceDatabase;

// What the product window says of a method and its fit.

struct TElementErrorText {
    std::string symbol;
    std::string error; // of fit and certificates together, with its unit
};

struct TFitTexts {
    std::string overallError;
    std::vector<TElementErrorText> errors; // of the ten analytes with the largest mean content, the largest first
    std::string uncertified;               // the other elements of the product
};

struct TSummaryTexts {
    std::string terms;
    std::string intensity;
    std::string normalization;
    std::optional<TFitTexts> fit; // none: not fitted, or imported
};

TSummaryTexts MakeSummaryTexts(const CProduct& product, const CProductMethod& method, CReferenceDatabase& database);

// The title of a column of contents in the product's unit.
std::string UnitHeading(const CProduct& product);
