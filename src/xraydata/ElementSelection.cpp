#include "xraydata/ElementSelection.h"

#include "xraydata/Symbols.h"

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
    for (const int32_t number : list) {
        if (!text.empty())
            text += separator;
        text += ElementSymbol(number);
    }
    return text;
}

std::optional<TElementList> ParseElementList(std::string_view text, size_t limit) {
    const auto isLetter = [](char c) { return ('A' <= c && c <= 'Z') || ('a' <= c && c <= 'z'); };
    TElementList list;
    auto next = std::find_if(text.begin(), text.end(), isLetter);
    while (next != text.end()) {
        const auto end = std::find_if_not(next, text.end(), isLetter);
        const int32_t number = ElementFromSymbol({next, end});
        if (number == 0)
            return std::nullopt;
        AddElementToList(list, number, limit);
        next = std::find_if(end, text.end(), isLetter);
    }
    return list;
}
