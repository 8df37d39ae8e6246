#pragma once

#include "alloys/AlloyEntities.h"

#include <string>
#include <string_view>

// A grade's limits as users write them, in percent: "Cr: 16 - 18", "C: < 0.08", "Fe: > 60", "Ni: 8".
namespace AlloysDBSpace {

enum class ELimitFault { None = 0, UnknownElement = 2, Maximum = 3, Minimum = 4, Value = 5 };

// The limit is written only when there is no fault. The colon, blanks and "%" may be missing, the signs may be those
// of documents, as in "16,0–18,0" and "≤ 0.08".
ELimitFault ParseCompositionLimit(const ElementTable& elements, std::string_view text, AlloyElement& limit);

std::string FormatCompositionLimit(const AlloyElement& limit, int decimals = 6);

} // namespace AlloysDBSpace
