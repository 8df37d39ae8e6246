#include "results/UnitTable.h"

#include "common/FindBy.h"
#include "platform/Resources.h"

#include <algorithm>
#include <array>

// The captions of all units of one kind, by number: of values, of passed limits, of failed limits.
struct TCaptions {
    int value;
    int passed;
    int failed;
};

static constexpr TCaptions FRACTION = {50962, 51133, 51137};
static constexpr TCaptions CONTENT = {50785, 51131, 51135};
static constexpr TCaptions AREA_MASS = {50963, 51134, 51138};
static constexpr TCaptions LENGTH = {50960, 51132, 51136};

struct TUnitRow {
    const char* symbol;
    int name;
    bool spaced;
    const char* dimension;
    double factor;
    const TCaptions& captions;
    double fullScale;
};

static constexpr TUnitRow ROWS[] = {
    {"1", 51680, false, "1", 1, FRACTION, 0},
    {"%", 51681, false, "1", 0.01, CONTENT, 100},
    {"‰", 51682, false, "1", 0.001, CONTENT, 1000},
    {"ppm", 51684, true, "1", 1e-6, CONTENT, 1e6},
    {"g/t", 51685, true, "1", 1e-6, CONTENT, 1e6},
    {"µg/g", 51686, true, "1", 1e-6, CONTENT, 1e6},
    {"karat", 51687, true, "1", 1.0 / 24, CONTENT, 24},
    {"kg/m2", 51690, true, "kg/m2", 1, AREA_MASS, 0},
    {"g/m2", 51691, true, "kg/m2", 0.001, AREA_MASS, 0},
    {"g/cm2", 51692, true, "kg/m2", 10, AREA_MASS, 0},
    {"mg/cm2", 51693, true, "kg/m2", 0.01, AREA_MASS, 0},
    {"kg/m3", 51700, true, "kg/m3", 1, CONTENT, 0},
    {"mg/l", 51701, true, "kg/m3", 0.001, CONTENT, 0},
    {"µg/m3", 51702, true, "kg/m3", 1e-9, CONTENT, 0},
    {"m", 51710, true, "m", 1, LENGTH, 0},
    {"cm", 51711, true, "m", 0.01, LENGTH, 0},
    {"µm", 51712, true, "m", 1e-6, LENGTH, 0},
    {"µin", 51713, true, "m", 2.54e-8, LENGTH, 0},
};

// A language that cannot show the per-mille sign has "?" in its place, and a name in words.
static constexpr int PER_MILLE_SIGN = 51682;
static constexpr int PER_MILLE_WORDS = 51683;

CUnitTable::CUnitTable(std::vector<TUnit> units) : m_units(std::move(units)) {
    std::stable_sort(m_units.begin(), m_units.end(), [](const TUnit& a, const TUnit& b) { return a.title < b.title; });
}

const TUnit* CUnitTable::FindUnit(std::string_view text, EUnitText kind) const {
    static constexpr std::string TUnit::*members[] = {&TUnit::symbol, &TUnit::title, &TUnit::listName};
    std::string wanted(text);
    std::erase(wanted, '^');
    return FindBy(m_units, members[static_cast<int>(kind)], wanted);
}

std::string CUnitTable::ListNameOf(std::string_view symbol) const {
    const TUnit* unit = FindUnit(symbol);
    return unit ? unit->listName : std::string(symbol);
}

double CUnitTable::FullScaleOf(std::string_view symbol) const {
    const TUnit* unit = FindUnit(symbol);
    return unit ? unit->fullScale : 0;
}

std::optional<double> CUnitTable::GetConversionFactor(std::string_view fromSymbol, std::string_view toSymbol) const {
    const TUnit* from = FindUnit(fromSymbol);
    const TUnit* to = FindUnit(toSymbol);
    if (!from || !to || from->dimension != to->dimension)
        return std::nullopt;
    return from->factor / to->factor;
}

double CUnitTable::GetConversionFactorOrOne(std::string_view fromSymbol, std::string_view toSymbol) const {
    return GetConversionFactor(fromSymbol, toSymbol).value_or(1);
}

CUnitTable BuildUnitTable() {
    std::vector<TUnit> units;
    for (const TUnitRow& row : ROWS) {
        std::string name = LoadText(row.name);
        if (row.name == PER_MILLE_SIGN && name == "?")
            name = LoadText(PER_MILLE_WORDS);
        units.push_back({.symbol = row.symbol,
                         .title = row.symbol == std::string_view("1") ? "" : name,
                         .listName = name,
                         .spaced = row.spaced,
                         .dimension = row.dimension,
                         .factor = row.factor,
                         .valueCaption = LoadText(row.captions.value),
                         .passedCaption = LoadText(row.captions.passed),
                         .failedCaption = LoadText(row.captions.failed),
                         .fullScale = row.fullScale});
    }
    return CUnitTable(std::move(units));
}

const CUnitTable& GetUnitTable() {
    static const CUnitTable table = BuildUnitTable();
    return table;
}
