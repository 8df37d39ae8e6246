#pragma once

#include <string>
#include <string_view>
#include <vector>

// Rows of cells as lines of text, in the form that the user's spreadsheet expects.
struct TCsvFormat {
    std::string decimalSymbol = ".";
    std::string listSeparator = ",";
    std::string lineEnd = "\r\n";
};

// With the symbols of the user's region.
TCsvFormat CsvFormatInit();

// Every "." becomes the decimal symbol.
std::string ConvertDecimalPoint(std::string_view text, std::string_view decimalSymbol);

struct TCsvCell {
    std::string text;
    bool asText = false; // written as ="text", so that a spreadsheet does not read it as a number
};

using TCsvRow = std::vector<TCsvCell>;

// The cell of a text that anybody may have written. It is protected only where a spreadsheet would show another text:
// "0012", "1.5", "3-4", "2 May", "=A1".
TCsvCell CsvTextCell(std::string text, const TCsvFormat& format);

std::string CsvFormatCell(const TCsvCell& cell, const TCsvFormat& format);

std::string CsvFormatLine(const TCsvRow& row, const TCsvFormat& format);

// The cells of one line. White space before a cell is skipped; a separator at the end adds no empty cell.
TCsvRow CsvParseLine(std::string_view line, const TCsvFormat& format);
