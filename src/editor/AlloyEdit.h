#pragma once

#include "editor/AlloyTexts.h"
#include "editor/OpenAlloysDb.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Checks what the user has typed and writes it into an alloy or a standard.
namespace Kez {

enum class EEditField { None, Name, Description, Composition, Standards };

// What is wrong, and where.
struct TEditError {
    EEditField field = EEditField::None;
    TError reason = {}; // without a text the user has already been told
    int first = 0;      // the wrong line, in bytes of the field's text
    int last = -1;      // one past its end; -1: the whole text
};

// Adds a standard that does not exist yet; null when the user does not want it.
using TAddStandard = std::function<Standard*(const std::string& name)>;

// Lines like "Fe: 60 - 70.5", each with another element; empty lines count for nothing.
std::optional<TEditError> ParseCompositionText(const ElementTable& elements, std::string_view text,
                                               std::vector<AlloyElement>& composition);

// Writes the texts into a stored alloy. With an error the alloy is as it was.
std::optional<TEditError> ApplyAlloyEdit(COpenAlloysDb& db, Alloy& alloy, const TAlloyTexts& texts,
                                         const TAddStandard& addStandard);

struct TStandardTexts {
    std::string name;
    std::string country; // empty: none; one that does not exist yet is added
    std::string description;
};

// Writes the texts into a standard, or into a new one when it is null.
std::optional<TEditError> ApplyStandardEdit(COpenAlloysDb& db, Standard*& standard, const TStandardTexts& texts);

} // namespace Kez
