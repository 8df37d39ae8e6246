#include "xraydata/ElementLists.h"

#include "common/FindBy.h"
#include "common/Numbers.h"
#include "common/TextFiles.h"
#include "platform/Text.h"
#include "xraydata/Symbols.h"

#include <algorithm>

template<class TEntry, class TNumber>
static void SetIn(std::vector<TEntry>& list, TNumber number, const TEntry& entry) {
    if (TEntry* present = FindBy(list, number, entry.*number))
        *present = entry;
    else
        list.push_back(entry);
}

void SetElementEntry(TElementParameters& list, const TXRayElement& entry) {
    SetIn(list, &TXRayElement::Atomic, entry);
}

void SetElementValueEntry(TElementValueEntries& list, const TElementValue& entry) {
    SetIn(list, &TElementValue::number, entry);
}

const TXRayElement* FindElementEntry(const TElementParameters& list, int32_t number) {
    return FindBy(list, &TXRayElement::Atomic, number);
}

const TElementValue* FindElementValue(const TElementValueEntries& list, int32_t number) {
    return FindBy(list, &TElementValue::number, number);
}

// Cuts the next token off the text; separators around it are skipped.
static std::string_view NextToken(std::string_view& text, std::string_view separators) {
    text.remove_prefix(std::min(text.find_first_not_of(separators), text.size()));
    const std::string_view token = text.substr(0, text.find_first_of(separators));
    text.remove_prefix(token.size());
    return token;
}

std::optional<TXRayElement> ParseElementParameterLine(std::string_view line) {
    static constexpr std::string_view SEPARATORS = " \t=,";
    TXRayElement entry;
    entry.Atomic = ElementFromSymbol(NextToken(line, SEPARATORS));
    entry.AnalytSeries = SeriesFromName(NextToken(line, SEPARATORS));
    const std::optional<double> coefficient = ParseDouble(NextToken(line, SEPARATORS));
    if (entry.Atomic == 0 || entry.AnalytSeries == SERIES_NONE || !coefficient || *coefficient < 0)
        return std::nullopt;
    entry.ConcCoef = *coefficient;
    return entry;
}

std::optional<TElementValue> ParseElementValue(std::string_view line) {
    static constexpr std::string_view SEPARATORS = " \t:";
    const int32_t number = ElementFromSymbol(NextToken(line, SEPARATORS));
    const std::optional<double> value = ParseDouble(NextToken(line, SEPARATORS));
    if (number == 0 || !value)
        return std::nullopt;
    return TElementValue{number, *value};
}

template<class TList, class TParse, class TSet>
static TListStatus ReadLines(TList& list, std::string_view text, TParse parse, TSet set) {
    for (int number = 1; !text.empty(); ++number) {
        const std::string_view line = TakeLine(text);
        if (line.empty())
            continue;
        const auto entry = parse(line);
        if (!entry)
            return {number};
        set(list, *entry);
    }
    return {};
}

TListStatus ReadElementParameters(TElementParameters& list, const std::filesystem::path& path) {
    CUtf16LeFileIn file;
    if (!file.Open(path))
        return {-1};
    return ReadLines(list, file.Text(), ParseElementParameterLine, SetElementEntry);
}

TListStatus ReadElementValues(TElementValueEntries& list, const std::filesystem::path& path) {
    CUtf16LeFileIn file;
    if (!file.Open(path))
        return {-1};
    return ParseElementValuesText(list, file.Text());
}

TListStatus ParseElementValuesText(TElementValueEntries& list, std::string_view text) {
    return ReadLines(list, text, ParseElementValue, SetElementValueEntry);
}

static std::string FormatElementParameters(const TElementParameters& list) {
    std::string text;
    for (const TXRayElement& entry : list)
        text += SafeFormat("%s=%s, %s\r\n", ElementSymbol(entry.Atomic), SeriesName(entry.AnalytSeries),
                           FormatDoubleTrimmed(entry.ConcCoef, 4));
    return text;
}

std::string FormatElementValues(const TElementValueEntries& list) {
    std::string text;
    for (const TElementValue& entry : list)
        text += SafeFormat("%s: %s\r\n", ElementSymbol(entry.number), FormatDoubleTrimmed(entry.value, 4));
    return text;
}

TStatus WriteElementParameters(const TElementParameters& list, const std::filesystem::path& path) {
    return WriteUtf16LeFile(path, FormatElementParameters(list));
}

TStatus WriteElementValues(const TElementValueEntries& list, const std::filesystem::path& path) {
    return WriteUtf16LeFile(path, FormatElementValues(list));
}

void ApplyElementParameters(const TElementParameters& list, TXRayDataSet& dataSet) {
    for (const TXRayElement& entry : list)
        if (TXRayElement* row = dataSet.FindElement(entry.Atomic))
            *row = entry;
}
