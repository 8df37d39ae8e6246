#pragma once

#include "reports/ReportTexts.h"

// The widths of a report's columns in pixels, by the columns' ids. The lists of concentrations share one set, and have
// another for each number of individual results.

// What the user has set, else the usual widths, fitted into `room`.
std::vector<int> LoadColumnWidths(const CSettings& settings, EReportPage page, size_t individuals, int room);
TStatus SaveColumnWidths(CSettings& settings, EReportPage page, std::span<const int> widths);

// That a window should add to its width for the individual results, when the screen has `spare` pixels left.
int ExtraWidthForIndividuals(size_t individuals, int spare);
