#include "xraydata/Symbols.h"

#include "common/Elements.h"
#include "platform/Text.h"

#include <algorithm>

static constexpr TIdName PSEUDO_ELEMENTS[] = {{0, ""}, {LOSS_ON_IGNITION, "LOI"}, {LIGHT_BALANCE, "LE"}};
static constexpr TIdName SERIES_NAMES[] = {{SERIES_NONE, ""}, {SERIES_K, "K"}, {SERIES_L, "L"}};
static constexpr TIdName FAMILY_NAMES[] = {
    {FAMILY_NONE, ""}, {FAMILY_ALPHA, "A"}, {FAMILY_BETA, "B"}, {FAMILY_GAMMA, "G"}};
static constexpr TIdName EDGE_NAMES[] = {
    {EDGE_NONE, ""}, {EDGE_K, "K"}, {EDGE_L1, "L1"}, {EDGE_L2, "L2"}, {EDGE_L3, "L3"}};
static constexpr TIdName LINE_NAMES[] = {
    {LINE_NONE, ""}, {LINE_OTHER, "other"}, {11, "KA1"},   {12, "KA2"}, {13, "KA3"}, {31, "KB1"}, {32, "KB2"},
    {33, "KB3"},     {34, "KB4"},           {35, "KB5"},   {51, "LA1"}, {52, "LA2"}, {71, "LB1"}, {72, "LB2"},
    {73, "LB3"},     {74, "LB4"},           {75, "LB5"},   {76, "LB6"}, {77, "LB7"}, {79, "LB9"}, {80, "LB10"},
    {85, "LB15"},    {87, "LB17"},          {91, "LG1"},   {92, "LG2"}, {93, "LG3"}, {94, "LG4"}, {95, "LG5"},
    {96, "LG6"},     {98, "LG8"},           {101, "LG11"}, {111, "Ll"}, {112, "Ln"}};

const char* NameOfId(std::span<const TIdName> rows, int32_t id) {
    const auto row = std::ranges::find(rows, id, &TIdName::id);
    return row != rows.end() ? row->name : "?";
}

int32_t IdOfName(std::span<const TIdName> rows, std::string_view name) {
    const auto row = std::ranges::find_if(rows, [&](const TIdName& row) { return EqualNoCase(row.name, name); });
    return row != rows.end() ? row->id : 0;
}

const char* ElementSymbol(int32_t number) {
    const TElementInfo* element = GetElementInfo(number);
    return element ? element->symbol : NameOfId(PSEUDO_ELEMENTS, number);
}

int32_t ElementFromSymbol(std::string_view symbol) {
    const TElementInfo* element = FindElementInfo(symbol);
    return element ? element->number : IdOfName(PSEUDO_ELEMENTS, symbol);
}

const char* SeriesName(int32_t series) {
    return NameOfId(SERIES_NAMES, series);
}
int32_t SeriesFromName(std::string_view name) {
    return IdOfName(SERIES_NAMES, name);
}
const char* LineName(int32_t line) {
    return NameOfId(LINE_NAMES, line);
}
int32_t LineFromName(std::string_view name) {
    return IdOfName(LINE_NAMES, name);
}
const char* EdgeName(int32_t edge) {
    return NameOfId(EDGE_NAMES, edge);
}
int32_t EdgeFromName(std::string_view name) {
    return IdOfName(EDGE_NAMES, name);
}
const char* LineGroupName(int32_t family) {
    return NameOfId(FAMILY_NAMES, family);
}

ESeries SeriesOfLine(int32_t line) {
    return IsKLine(line) ? SERIES_K : IsLLine(line) ? SERIES_L : SERIES_NONE;
}
ESeries SeriesOfEdge(int32_t edge) {
    return IsKEdge(edge) ? SERIES_K : IsLEdge(edge) ? SERIES_L : SERIES_NONE;
}

ELineFamily LineFamilyOfLine(int32_t line) {
    static constexpr struct {
        int32_t first;
        int32_t last;
        ELineFamily family;
    } Ranges[] = {{11, 13, FAMILY_ALPHA}, {31, 35, FAMILY_BETA},   {51, 52, FAMILY_ALPHA},
                  {71, 87, FAMILY_BETA},  {91, 101, FAMILY_GAMMA}, {111, 112, FAMILY_ALPHA}};
    for (const auto& range : Ranges)
        if (line >= range.first && line <= range.last)
            return range.family;
    return FAMILY_NONE;
}

ELine MainLineOfSeries(int32_t series) {
    return MainLineOfFamily(series, FAMILY_ALPHA);
}

ELine MainLineOfFamily(int32_t series, int32_t family) {
    static constexpr ELine Lines[][4] = {
        {}, {LINE_NONE, LINE_KA1, LINE_KB1, LINE_NONE}, {LINE_NONE, LINE_LA1, LINE_LB1, LINE_LG1}};
    const bool known = series >= SERIES_K && series <= SERIES_L && family >= FAMILY_ALPHA && family <= FAMILY_GAMMA;
    return known ? Lines[series][family] : LINE_NONE;
}

EEdge EdgeOfSeries(int32_t series) {
    return series == SERIES_K ? EDGE_K : series == SERIES_L ? EDGE_L3 : EDGE_NONE;
}
