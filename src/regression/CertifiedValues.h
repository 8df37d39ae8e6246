#pragma once

#include "products/Product.h"
#include "services/Services.h"

// The certificate of a standard sample as a table: a row for each element of the product.

enum class ECertified { Concentration, Error };

struct TAnalyteRow {
    TElementIndex element;
    std::string label;
    double factor = 1; // from the stored content of the element to the shown one of its compound
};

// In the product's order, or by label.
std::vector<TAnalyteRow> BuildAnalyteRows(const TServices& services, const CProduct& product, bool productOrder);

// The texts of a line of the table.
struct TAnalyteLine {
    std::string label;
    std::string intensity;
    std::string concentration;
    std::string error;
};

// A line for each row. With a sample, which may be null, an empty line and the total follow.
std::vector<TAnalyteLine> FormatAnalyteLines(const CProduct& product, const CStandardSample* sample,
                                             std::span<const TAnalyteRow> rows);

// What the user has typed into a cell: NOT_CERTIFIED for an empty text, none for one that is no value within the range.
std::optional<double> ParseCertifiedValue(std::string_view text, ECertified kind, double fullScale);
// Takes a value as it is shown. Methods that left the sample out for its former concentration use it again.
void SetCertifiedValue(CProduct& product, const std::string& sample, const TAnalyteRow& row, ECertified kind,
                       double value);

// A line of a spreadsheet's block. A cell without a number from 0 upwards becomes NOT_CERTIFIED.
struct TPastedLine {
    TAnalyteRow row; // that it belongs to
    double concentration = NOT_CERTIFIED;
    std::optional<double> error; // none: the line has no second cell
    std::string unread;          // its cells that have figures but cannot be read, like "<0.01"

    bool HasValue() const { return concentration >= 0 || error.value_or(NOT_CERTIFIED) >= 0; }
};

// Of a text with tabs between its cells. They belong to the rows one by one or, in a table that names elements in its
// first column, to those rows; lines that name no row are left out then. Numbers may have a point, the desktop's
// decimal symbol or, where it cannot part off thousands, a comma, and a unit of their own behind them.
std::vector<TPastedLine> ParsePastedLines(std::string_view text, std::span<const TAnalyteRow> rows,
                                          std::string_view decimalSymbol, std::string_view unit);
// Without a check of the range.
void PasteSampleConcentrations(CProduct& product, const std::string& sample, std::span<const TPastedLine> lines);
