#pragma once

#include "reports/ReportData.h"

// The lists of a report and their columns. The tables are in ReportColumns.cpp; a new column is a row there.

// The compliance page lists the limits of the specification standard; all others list the concentrations.
enum class EReportPage { Concentrations, Alloy, Compliance, Caratage, Coal };

enum class ECellAlignment { Left, Centre, Right };

// Stored sort modes and widths count the columns so. Those of the individual results follow; a new one takes a number
// far beyond them.
enum EConcentrationColumn { CONC_NUMBER, CONC_ELEMENT, CONC_LINE, CONC_INTENSITY, CONC_VALUE, CONC_FIRST_INDIVIDUAL };
enum EComplianceColumn { COMP_NUMBER, COMP_ELEMENT, COMP_ACCEPTED, COMP_MEASURED, COMP_VERDICT };

struct TReportColumn {
    int id; // an EConcentrationColumn or EComplianceColumn
    std::string caption;
    ECellAlignment alignment;
    int width;                 // usual share of the window, in pixels
    bool isIndividual = false; // one of the results behind an average
};

// A list as it is shown: columns from left to right, rows in the order of the record's.
struct TReportList {
    std::vector<TReportColumn> columns;
    std::vector<std::vector<std::string>> rows;
};

// The place of a column among these, -1 when it is not there.
int PlaceOfColumn(std::span<const TReportColumn> columns, int id);

// Symbols of elements are centred, their names are not.
TReportList MakeReportList(EReportPage page, const TReportData& data, bool showsSymbols);

// By the record's sort modes.
void SortDisplayRows(TReportData& data);
void SortComplianceRows(TReportData& data);

// The widths of columns in pixels. The lists of concentrations share one set, and have another for each number of
// individual results.

// What the user has set, else the usual widths, fitted into `room`.
std::vector<int> LoadColumnWidths(const CSettings& settings, EReportPage page, std::span<const TReportColumn> columns,
                                  int room);
TStatus SaveColumnWidths(CSettings& settings, EReportPage page, std::span<const TReportColumn> columns,
                         std::span<const int> widths);

// That a window should add to its width for the individual results, when the screen has `spare` pixels left.
int ExtraWidthForIndividuals(size_t individuals, int spare);
