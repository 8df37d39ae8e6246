#pragma once

#include "reports/ReportColumns.h"

// What the pages of a report show, copy and save, as texts.

// What stands between the title and the list of a saved or printed report. Every item ends with an empty line.
std::string ReportSubtitle(EReportPage page, const TReportData& data);
// Empty when sulfur is not listed.
std::string SulfurText(const TReportData& data);

// Cells between tabs, for a spreadsheet.
std::string GetClipboardText(EReportPage page, const TReportData& data, std::string_view decimalSymbol);

// The plain text report. Lines end with "\n".
std::string GetFileText(EReportPage page, const TReportData& data);
std::string ListToTextTable(const TReportList& list);
// In the user's code page, with CR LF. The error is the whole message for the user.
TStatus SaveTextFile(const std::filesystem::path& path, EReportPage page, const TReportData& data);
// The bytes of such a file.
std::string MakeTextFile(EReportPage page, const TReportData& data);

// From the sample's name, or from the spectrum's path when it has none.
std::string ProposeReportFileName(const TReportData& data, std::string_view extension);
