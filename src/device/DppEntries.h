#pragma once

#include "device/DppSettings.h"

#include <span>
#include <variant>
#include <vector>

// Between a settings block and what the user sees of it and types.

// By parameter. That of a list is the number of its chosen row, "-1" when none is chosen.
using TDppEntries = std::map<EDppParameter, std::string>;

// The user types the leading coefficient; its partner is DPP_COMPLEMENT_SUM less that.
struct TComplementPair {
    EDppParameter leading;
    EDppParameter partner;
};

// The parameters that the user enters, in the order in which they are checked.
std::span<const EDppParameter> DppInputs(EDppKind kind);
std::vector<TComplementPair> DppComplementPairs(EDppKind kind);
bool IsDppList(EDppParameter parameter);

// Of the inputs of a block that has a kind.
TDppEntries DppEntriesOf(const TDppSettingsBlock& block);
// The partner's text; empty when the leading one is no coefficient.
std::string ComplementText(std::string_view leading);

struct TDppWrongEntry {
    EDppParameter parameter;
};

// The block with the values of the entries, or the first entry that is no number or does not fit. A time constant whose
// text is that of DppEntriesOf stays as it is stored.
std::variant<TDppSettingsBlock, TDppWrongEntry> CollectDppSettings(const TDppEntries& entries,
                                                                   const TDppSettingsBlock& block);
