#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Names and comments of samples in text that was copied from a spreadsheet.

// The first line end of the text decides for all; "\n" when there is none.
std::string_view DetectLineBreak(std::string_view text);

struct TPastedRow {
    std::string name;
    std::optional<std::string> comment; // none: the line has no second cell
    bool operator==(const TPastedRow&) const = default;
};

// A row for each line, the empty ones too. Cells after the second are dropped.
std::vector<TPastedRow> ParsePastedRows(std::string_view text, char separator = '\t');
// Exactly so many rows: further lines are dropped, and missing ones are empty.
std::vector<TPastedRow> ParseClipboardRows(size_t rowCount, std::string_view text);
