#include "common/Csv.h"

#include "platform/Text.h"

#include <QLocale>

#include <algorithm>
#include <array>
#include <cctype>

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

// A word that makes a date, a time or a power of ten of the numbers beside it, in English or the user's language.
static bool IsWordOfNumbers(std::string_view word) {
    for (const QLocale& language : {QLocale::c(), QLocale()})
        for (int month = 1; month <= 12; month++)
            for (const auto format : {QLocale::ShortFormat, QLocale::LongFormat})
                for (const QString& name :
                     {language.monthName(month, format), language.standaloneMonthName(month, format)})
                    if (EqualNoCase(word, name.chopped(name.endsWith(u'.')).toStdString()))
                        return true;
    return word == QLocale().currencySymbol().toStdString() ||
           std::ranges::any_of(std::array{"e", "t", "am", "pm", "sept"},
                               [&](auto each) { return EqualNoCase(word, each); });
}

static bool IsDigit(char c) {
    return '0' <= c && c <= '9';
}

// As the names that the sample changer gives, "2026-12-27 002-06". A date has three numbers, and more only with the
// colon of a time.
static bool IsMoreThanDate(std::string_view text) {
    int numbers = 0;
    for (size_t i = 0; i < text.size(); ++i)
        numbers += IsDigit(text[i]) && (i == 0 || !IsDigit(text[i - 1]));
    return numbers > 3 && text.find_first_of("-/") != text.npos &&
           text.find_first_not_of("0123456789-/. ") == text.npos;
}

static bool WouldSpreadsheetChange(std::string_view text) {
    static constexpr size_t LONGEST_WHOLE_NUMBER = 11; // digits; longer ones are shown as powers of ten
    const auto isLetter = [](char c) { return (c & 0x80) != 0 || std::isalpha(static_cast<unsigned char>(c)) != 0; };
    if (text.find_first_of("=+-@") == 0)
        return true;
    if (std::ranges::none_of(text, IsDigit))
        return EqualNoCase(text, "true") || EqualNoCase(text, "false");
    if (std::ranges::all_of(text, IsDigit))
        return text.size() > LONGEST_WHOLE_NUMBER || (text.front() == '0' && text.size() > 1);
    // What has a word of another kind is no number and no date.
    for (auto letter = text.begin(); (letter = std::find_if(letter, text.end(), isLetter)) != text.end();) {
        const auto end = std::find_if_not(letter, text.end(), isLetter);
        if (!IsWordOfNumbers({letter, end}))
            return false;
        letter = end;
    }
    return !IsMoreThanDate(text);
}

TCsvCell CsvTextCell(std::string text, const TCsvFormat& format) {
    const bool isProtected = WouldSpreadsheetChange(text);
    // One that holds the separator cannot be written as ="text", and a formula would be computed.
    if (text.find_first_of("=+-@") == 0 && text.find(format.listSeparator) != text.npos)
        text.insert(0, 1, '\'');
    return {std::move(text), isProtected};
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

std::string CsvFormatLine(const TCsvRow& row, const TCsvFormat& format) {
    std::string line;
    for (const TCsvCell& cell : row)
        line += (&cell == &row.front() ? "" : format.listSeparator) + CsvFormatCell(cell, format);
    return line + format.lineEnd;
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
