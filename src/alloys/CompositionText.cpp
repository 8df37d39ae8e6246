#include "alloys/CompositionText.h"

#include "alloys/Ids.h"
#include "common/Numbers.h"
#include "common/TextFiles.h"
#include "platform/Files.h"
#include "platform/Resources.h"
#include "platform/Text.h"

#include <algorithm>

static TResult<TElementValuePair> ParseLine(std::string_view line) {
    const size_t colon = line.find(':');
    if (colon == line.npos)
        return MakeError(IDS_COMPOSITION_BAD_LINE);
    const std::string_view symbol = TrimText(line.substr(0, colon));
    const TElementInfo* element = FindElementInfo(symbol);
    if (!element)
        return MakeError(IDS_COMPOSITION_UNKNOWN_ELEMENT, symbol);
    std::string value(line.substr(colon + 1));
    std::erase(value, '%');
    const std::optional<double> percent = ParseDouble(TrimText(value));
    if (!percent || *percent < 0 || *percent > 100)
        return MakeError(IDS_COMPOSITION_BAD_VALUE, TrimText(line.substr(colon + 1)));
    return TElementValuePair{element->number, *percent / 100, 0};
}

TResult<std::vector<TElementValuePair>> ParseCompositionText(std::string_view text) {
    std::vector<TElementValuePair> composition;
    while (!text.empty()) {
        const std::string_view line = TrimText(TakeLine(text));
        if (line.empty())
            continue;
        const TResult<TElementValuePair> entry = ParseLine(line);
        if (!entry)
            return entry.Error();
        if (std::any_of(composition.begin(), composition.end(),
                        [&](const TElementValuePair& earlier) { return earlier.number == entry->number; }))
            return MakeError(IDS_COMPOSITION_ELEMENT_TWICE, GetElementInfo(entry->number)->symbol);
        composition.push_back(*entry);
    }
    return composition;
}

std::string FormatCompositionText(const std::vector<TElementValuePair>& composition) {
    std::string text;
    for (const TElementValuePair& entry : composition) {
        const TElementInfo* element = GetElementInfo(entry.number);
        text += SafeFormat("%s: %s\r\n", element ? element->symbol : "??", FormatDoubleTrimmed(entry.value * 100, 3));
    }
    return text;
}

TResult<std::vector<TElementValuePair>> LoadCompositionFile(const std::filesystem::path& path) {
    const TResult<std::string> bytes = ReadWholeFile(path);
    if (!bytes)
        return MakeError(IDS_COMPOSITION_NOT_READ, bytes.Error().text);
    return ParseCompositionText(DecodeTextFile(*bytes));
}

TStatus SaveCompositionFile(const std::filesystem::path& path, const std::vector<TElementValuePair>& composition) {
    const TStatus saved = ReplaceWholeFile(path, FormatCompositionText(composition));
    return saved ? saved : MakeError(IDS_COMPOSITION_NOT_SAVED, saved.Error().text);
}
