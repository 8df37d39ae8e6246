#include "editor/AlloyTexts.h"

#include "alloys/CompositionLimits.h"
#include "common/TextLists.h"
#include "platform/Text.h"

#include <algorithm>

namespace Kez {

static constexpr size_t LONGEST_TEXT = 255; // of a cell, in characters
static constexpr std::string_view ELLIPSIS = "...";

std::string FormatComposition(const std::vector<AlloyElement>& limits) {
    std::string text;
    for (const AlloyElement& limit : limits)
        text += FormatCompositionLimit(limit) + "\n";
    return text;
}

TAlloyTexts AlloyToTexts(const Alloy& alloy, const std::vector<Standard*>& standards) {
    std::vector<std::string> names;
    for (const Standard* standard : standards)
        names.push_back(standard->name);
    TAlloyTexts texts = {alloy.name, LinesForField(alloy.description), FormatComposition(alloy.elements), {}};
    for (const std::string& name : SortedNames(std::move(names)))
        texts.standards += name + "\n";
    return texts;
}

std::string LinesForField(std::string_view stored) {
    std::string text(stored);
    std::erase(text, '\r');
    return text;
}

std::string ShortText(std::string_view text) {
    std::string line = LinesForField(text);
    std::ranges::replace(line, '\n', ' ');
    if (CountCharacters(line) < LONGEST_TEXT)
        return line;
    return CutText(line, LONGEST_TEXT - ELLIPSIS.size()) + std::string(ELLIPSIS);
}

std::string JoinShort(const std::vector<std::string>& names) {
    return JoinNames(names, ", ", ELLIPSIS, LONGEST_TEXT);
}

std::vector<std::string> SortedNames(std::vector<std::string> names) {
    std::ranges::sort(names, [](const std::string& a, const std::string& b) { return CompareNoCase(a, b) < 0; });
    const auto repeated = std::ranges::unique(names, [](const auto& a, const auto& b) { return EqualNoCase(a, b); });
    names.erase(repeated.begin(), repeated.end());
    return names;
}

} // namespace Kez
