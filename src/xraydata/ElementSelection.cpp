#include "xraydata/ElementSelection.h"

#include "common/TextLists.h"
#include "platform/Text.h"
#include "xraydata/Symbols.h"

#include <QChar>

#include <algorithm>

void AddElementToList(TElementList& list, int32_t number, size_t limit) {
    if (list.size() < limit && !ElementListContains(list, number))
        list.push_back(number);
}

bool ElementListContains(std::span<const int32_t> list, int32_t number) {
    return std::find(list.begin(), list.end(), number) != list.end();
}

std::string FormatElementList(std::span<const int32_t> list, std::string_view separator) {
    std::string text;
    for (const int32_t number : list)
        AppendToList(text, separator, ElementSymbol(number));
    return text;
}

std::optional<TElementList> ParseElementList(std::string_view text, size_t limit) {
    // Letters of every script count. If a Cyrillic A in a mistyped "Au" were skipped as a separator, the rest would be
    // read as uranium.
    const auto isLetter = [](char16_t c) { return QChar(c).isLetter(); };
    const std::u16string characters = Utf16FromUtf8(text);
    TElementList list;
    auto next = std::find_if(characters.begin(), characters.end(), isLetter);
    while (next != characters.end()) {
        const auto end = std::find_if_not(next, characters.end(), isLetter);
        const int32_t number = ElementFromSymbol(Utf8FromUtf16({next, end}));
        if (number == 0)
            return std::nullopt;
        AddElementToList(list, number, limit);
        next = std::find_if(end, characters.end(), isLetter);
    }
    return list;
}
