#pragma once

#include <cstdint>
#include <span>
#include <string_view>

// Names of elements, X-ray series, lines and absorption edges. Files hold the names, memory the numbers. A number
// without a name is "?", the number 0 the empty text; a text that names nothing is 0. Letter case is ignored, blanks
// are not.

enum ESeries : int32_t { SERIES_NONE = 0, SERIES_K = 1, SERIES_L = 2 };
enum EEdge : int32_t { EDGE_NONE = 0, EDGE_K = 11, EDGE_L1 = 21, EDGE_L2 = 22, EDGE_L3 = 23 };

// Lines whose numbers the code needs; the table of names has them all. K lines are 11 to 35, L lines 51 to 112.
enum ELine : int32_t {
    LINE_NONE = 0,
    LINE_OTHER = 1, // a line with a name of its own, which stands beside the number
    LINE_KA1 = 11,
    LINE_KB1 = 31,
    LINE_KB3 = 33,
    LINE_LA1 = 51,
    LINE_LB1 = 71,
    LINE_LG1 = 91,
    LINE_LL = 111,
    LINE_LN = 112,
};

// Parts of a sample that are no element but stand in lists of elements.
constexpr int32_t LOSS_ON_IGNITION = -10; // "LOI"
constexpr int32_t LIGHT_BALANCE = 1;      // "LE" when read; written as "H"

const char* ElementSymbol(int32_t number);
int32_t ElementFromSymbol(std::string_view symbol);
const char* SeriesName(int32_t series);
int32_t SeriesFromName(std::string_view name);
const char* LineName(int32_t line);
int32_t LineFromName(std::string_view name);
const char* EdgeName(int32_t edge);
int32_t EdgeFromName(std::string_view name);

// The families of a series: alpha "A", beta "B", gamma "G".
enum ELineFamily : int32_t { FAMILY_NONE = 0, FAMILY_ALPHA = 1, FAMILY_BETA = 2, FAMILY_GAMMA = 3 };
const char* LineGroupName(int32_t family);

constexpr bool IsKLine(int32_t line) {
    return line >= 11 && line <= 35;
}
constexpr bool IsLLine(int32_t line) {
    return line >= 51 && line <= 112;
}
constexpr bool IsKEdge(int32_t edge) {
    return edge == EDGE_K;
}
constexpr bool IsLEdge(int32_t edge) {
    return edge >= EDGE_L1 && edge <= EDGE_L3;
}
ESeries SeriesOfLine(int32_t line);
ESeries SeriesOfEdge(int32_t edge);
ELineFamily LineFamilyOfLine(int32_t line);
ELine MainLineOfSeries(int32_t series);
ELine MainLineOfFamily(int32_t series, int32_t family);
EEdge EdgeOfSeries(int32_t series); // the edge of its main line

// A number and its name. Lookups take the first row that fits; without one they give "?" and 0.
struct TIdName {
    int32_t id;
    const char* name;
};

const char* NameOfId(std::span<const TIdName> rows, int32_t id);
int32_t IdOfName(std::span<const TIdName> rows, std::string_view name);
