#include "common/TextLists.h"

#include "platform/Text.h"

#include <algorithm>

TStringList SplitStringList(std::string_view text, std::string_view delimiters) {
    TStringList list;
    while (!text.empty()) {
        const std::string_view piece = text.substr(0, text.find_first_of(delimiters));
        list.emplace_back(piece);
        text.remove_prefix(std::min(piece.size() + 1, text.size()));
    }
    return list;
}

std::string JoinStringList(const TStringList& list, char separator) {
    std::string text;
    for (size_t i = 0; i < list.size(); i++) {
        text += list[i];
        // An empty last item would be lost without a separator behind it.
        if (i + 1 < list.size() || list[i].empty())
            text += separator;
    }
    return text;
}

template<class TEqual>
static std::optional<size_t> FindIn(const TStringList& list, TEqual isEqual) {
    const auto found = std::find_if(list.begin(), list.end(), isEqual);
    return found == list.end() ? std::nullopt : std::optional<size_t>(found - list.begin());
}

std::optional<size_t> FindString(std::string_view text, const TStringList& list) {
    return FindIn(list, [&](const std::string& item) { return item == text; });
}

std::optional<size_t> FindStringNoCase(std::string_view text, const TStringList& list) {
    return FindIn(list, [&](const std::string& item) { return EqualNoCase(item, text); });
}

std::optional<std::string_view> StrTokReverse(std::string_view& rest, std::string_view delimiters) {
    const auto cutDelimiters = [&] { rest = rest.substr(0, rest.find_last_not_of(delimiters) + 1); };
    cutDelimiters();
    if (rest.empty())
        return std::nullopt;
    const size_t start = rest.find_last_of(delimiters) + 1;
    const std::string_view token = rest.substr(start);
    rest = rest.substr(0, start);
    cutDelimiters();
    return token;
}

void AppendToList(std::string& list, std::string_view separator, std::string_view item) {
    if (!list.empty())
        list += separator;
    list += item;
}

std::string JoinNames(const TStringList& names, std::string_view separator, std::string_view ellipsis,
                      size_t maxCharacters) {
    std::string text;
    for (size_t i = 0; i < names.size(); i++) {
        const bool isLast = i + 1 == names.size();
        const std::string longer = text + names[i];
        const size_t room = isLast ? 0 : CountCharacters(separator) + CountCharacters(ellipsis);
        if (CountCharacters(longer) + room > maxCharacters)
            return CutText(text + std::string(ellipsis), maxCharacters);
        text = longer;
        if (!isLast)
            text += separator;
    }
    return text;
}

static bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

// The digits, or the other characters, with which the text begins.
static std::string_view TakeRun(std::string_view& text) {
    const bool ofDigits = IsDigit(text[0]);
    const auto end = std::find_if(text.begin(), text.end(), [&](char c) { return IsDigit(c) != ofDigits; });
    const std::string_view run = text.substr(0, end - text.begin());
    text.remove_prefix(run.size());
    return run;
}

static int CompareNumbers(std::string_view a, std::string_view b) {
    a.remove_prefix(std::min(a.find_first_not_of('0'), a.size()));
    b.remove_prefix(std::min(b.find_first_not_of('0'), b.size()));
    return a.size() != b.size() ? (a.size() < b.size() ? -1 : 1) : a.compare(b);
}

int CompareNatural(std::string_view a, std::string_view b) {
    while (!a.empty() && !b.empty()) {
        if (IsDigit(a[0]) != IsDigit(b[0]))
            return IsDigit(a[0]) ? -1 : 1;
        const bool areNumbers = IsDigit(a[0]);
        const std::string_view runOfA = TakeRun(a);
        const std::string_view runOfB = TakeRun(b);
        if (const int order = areNumbers ? CompareNumbers(runOfA, runOfB) : runOfA.compare(runOfB))
            return order;
    }
    return static_cast<int>(!a.empty()) - static_cast<int>(!b.empty());
}
