#include "common/TextSearch.h"

#include "platform/Text.h"

#include <algorithm>

static bool StartsWithNoCase(std::string_view text, std::string_view part) {
    return EqualNoCase(text.substr(0, part.size()), part);
}

// Templates of megabytes are searched for many words, and their first character rules out most positions cheaply. This
// gives its one or two spellings; none when only the whole comparison can tell.
static std::string FirstCharacters(std::string_view part) {
    if (part.empty() || (part[0] & 0x80))
        return {};
    const std::string lower = ToLower(part.substr(0, 1));
    const std::string upper = ToUpper(part.substr(0, 1));
    return lower == upper ? lower : lower + upper;
}

size_t FindNoCase(std::string_view text, std::string_view part, size_t from) {
    const std::string first = FirstCharacters(part);
    for (;; from++) {
        if (!first.empty())
            from = first.size() == 1 ? text.find(first[0], from) : text.find_first_of(first, from);
        if (from > text.size() || part.size() > text.size() - from)
            return std::string_view::npos;
        if (StartsWithNoCase(text.substr(from), part))
            return from;
    }
}

size_t ReverseFindNoCase(std::string_view text, std::string_view part, size_t from) {
    if (part.size() > text.size())
        return std::string_view::npos;
    const std::string first = FirstCharacters(part);
    for (from = std::min(from, text.size() - part.size()) + 1; from-- > 0;) {
        const bool mayBegin = first.empty() || text[from] == first.front() || text[from] == first.back();
        if (mayBegin && StartsWithNoCase(text.substr(from), part))
            return from;
    }
    return std::string_view::npos;
}

std::string ReplaceAllNoCase(std::string_view text, std::string_view part, std::string_view replacement) {
    std::string result;
    size_t position = 0;
    while (!part.empty()) {
        const size_t found = FindNoCase(text, part, position);
        if (found == std::string_view::npos)
            break;
        result += text.substr(position, found - position);
        result += replacement;
        position = found + part.size();
    }
    return result += text.substr(position);
}

std::optional<std::string> GetIniValue(std::string_view document, std::string_view section, std::string_view key) {
    const std::string header = "[" + std::string(section) + "]";
    const std::string start = std::string(key) + "=";
    bool isInside = section.empty();
    while (!document.empty()) {
        const std::string_view line = document.substr(0, document.find_first_of("\r\n"));
        document.remove_prefix(std::min(line.size() + 1, document.size()));
        if (line.starts_with('[')) {
            if (isInside)
                break;
            isInside = StartsWithNoCase(line, header);
        } else if (isInside && StartsWithNoCase(line, start)) {
            return std::string(line.substr(start.size()));
        }
    }
    return std::nullopt;
}
