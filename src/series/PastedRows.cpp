#include "series/PastedRows.h"

#include <algorithm>

std::string_view DetectLineBreak(std::string_view text) {
    const size_t first = text.find_first_of("\r\n");
    if (first == std::string_view::npos || text[first] == '\n')
        return "\n";
    return text.substr(first).starts_with("\r\n") ? "\r\n" : "\r";
}

static TPastedRow ParseRow(std::string_view line, char separator) {
    const size_t end = line.find(separator);
    if (end == std::string_view::npos)
        return {std::string(line), std::nullopt};
    const std::string_view rest = line.substr(end + 1);
    return {std::string(line.substr(0, end)), std::string(rest.substr(0, rest.find(separator)))};
}

std::vector<TPastedRow> ParsePastedRows(std::string_view text, char separator) {
    const std::string_view lineBreak = DetectLineBreak(text);
    std::vector<TPastedRow> rows;
    while (!text.empty()) {
        const std::string_view line = text.substr(0, text.find(lineBreak));
        rows.push_back(ParseRow(line, separator));
        text.remove_prefix(std::min(line.size() + lineBreak.size(), text.size()));
    }
    return rows;
}

std::vector<TPastedRow> ParseClipboardRows(size_t rowCount, std::string_view text) {
    std::vector<TPastedRow> rows = ParsePastedRows(text);
    rows.resize(rowCount);
    return rows;
}
