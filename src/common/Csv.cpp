#include "common/Csv.h"

#include "platform/Text.h"

#include <QLocale>

static constexpr std::string_view OVERFLOW_MARK = "!out-of-space!";

TCsvFormat CsvFormatInit() {
    const std::string decimalSymbol = QLocale().decimalPoint().toStdString();
    return {decimalSymbol, decimalSymbol == "," ? ";" : ","};
}

std::string ConvertDecimalPoint(std::string_view text, std::string_view decimalSymbol) {
    std::string converted;
    for (const char& c : text)
        converted += c == '.' ? decimalSymbol : std::string_view(&c, 1);
    return converted;
}

std::string CsvFormatCell(const TCsvCell& cell, const TCsvFormat& format) {
    const bool hasSeparator = cell.text.find(format.listSeparator) != std::string::npos;
    if (!cell.asText && !hasSeparator && cell.text.find_first_of("\"\r\n") == std::string::npos)
        return cell.text;
    // Spreadsheets split ="a;b" at the separator in spite of the quotes.
    std::string text = cell.asText && !hasSeparator ? "=\"" : "\"";
    for (const char c : cell.text) {
        if (c == '"')
            text += "\"\"";
        else if (c != '\r')
            text += c == '\n' ? ' ' : c;
    }
    return text + '"';
}

TCsvLine CsvFormatLine(const TCsvRow& row, const TCsvFormat& format, std::span<const int> order, size_t maxCharacters) {
    const size_t separator = CountCharacters(format.listSeparator);
    const size_t reserved = CountCharacters(format.lineEnd) + separator + OVERFLOW_MARK.size();
    if (maxCharacters <= reserved)
        return {format.lineEnd, false};

    size_t room = maxCharacters - reserved;
    std::string text;
    for (size_t i = 0; i < row.size(); i++) {
        const size_t index = order.empty() ? i : i < order.size() ? order[i] : row.size();
        const std::string cell = index < row.size() ? CsvFormatCell(row[index], format) : "";
        const size_t needed = CountCharacters(cell) + separator;
        if (needed > room)
            return {text + std::string(OVERFLOW_MARK) + format.lineEnd, false};
        room -= needed;
        text += cell;
        if (i + 1 < row.size())
            text += format.listSeparator;
    }
    return {text + format.lineEnd, true};
}

TCsvRow CsvParseLine(std::string_view line, const TCsvFormat& format) {
    const auto isSeparator = [&](size_t position) { return line.substr(position).starts_with(format.listSeparator); };
    TCsvRow row;
    for (size_t position = 0;; position += format.listSeparator.size()) {
        while (position < line.size() && !isSeparator(position) && TrimText(line.substr(position, 1)).empty())
            position++;
        if (position >= line.size())
            return row;

        std::string cell;
        int quotes = 0;
        for (; position < line.size(); position++) {
            const char c = line[position];
            const bool isQuoted = quotes % 2 == 1;
            if (c == '"') {
                quotes++;
                if (quotes > 1 && !isQuoted)
                    cell += c; // the second of a doubled quote
            } else if (c == '=' && cell.empty()) {
                continue; // of the form ="text"
            } else if (!isQuoted && isSeparator(position)) {
                break;
            } else if (isQuoted || (c != '\r' && c != '\n')) {
                cell += c;
            }
        }
        row.push_back({cell});
    }
}
