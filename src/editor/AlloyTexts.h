#pragma once

#include "alloys/AlloyEntities.h"

#include <string>
#include <string_view>
#include <vector>

// Alloys as texts: as the user edits them, and as the cells of a list show them.
namespace Kez {

using namespace AlloysDBSpace;

// As edited: in the composition and the standards each line is one of them.
struct TAlloyTexts {
    std::string name;
    std::string description;
    std::string composition;
    std::string standards;
};

TAlloyTexts AlloyToTexts(const Alloy& alloy, const std::vector<Standard*>& standards);
std::string FormatComposition(const std::vector<AlloyElement>& limits);

// Databases keep a text of several lines with CR LF between them, fields with LF alone.
std::string LinesForField(std::string_view stored);

// In one line, cut when it is long.
std::string ShortText(std::string_view text);
std::string JoinShort(const std::vector<std::string>& names);

// Without regard to case, each once.
std::vector<std::string> SortedNames(std::vector<std::string> names);

} // namespace Kez
