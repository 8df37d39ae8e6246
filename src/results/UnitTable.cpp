#include "results/UnitTable.h"

#include "common/FindBy.h"
#include "platform/Resources.h"
#include "results/Ids.h"

#include <array>

// The captions of all units of one kind, by number: of values, of passed limits, of failed limits.
struct TCaptions {
    int value;
    int passed;
    int failed;
};

static constexpr TCaptions FRACTION = {IDS_CAPTION_FRACTION, IDS_CAPTION_PASSED_FRACTION, IDS_CAPTION_FAILED_FRACTION};
static constexpr TCaptions CONTENT = {IDS_CAPTION_CONCENTRATION, IDS_CAPTION_PASSED_CONCENTRATION,
                                      IDS_CAPTION_FAILED_CONCENTRATION};
static constexpr TCaptions AREA_MASS = {IDS_CAPTION_AREA_MASS, IDS_CAPTION_PASSED_AREA_MASS,
                                        IDS_CAPTION_FAILED_AREA_MASS};
static constexpr TCaptions LENGTH = {IDS_CAPTION_THICKNESS, IDS_CAPTION_PASSED_THICKNESS, IDS_CAPTION_FAILED_THICKNESS};

struct TUnitRow {
    const char* symbol;
    int name;
    bool spaced;
    const char* dimension;
    double factor;
    const TCaptions& captions;
    double fullScale;
};

// In the order of the lists that offer them.
static constexpr TUnitRow ROWS[] = {
    {"1", IDS_UNIT_FRACTION, false, "1", 1, FRACTION, 1},
    {"%", IDS_UNIT_PERCENT, false, "1", 0.01, CONTENT, 100},
    {"‰", IDS_UNIT_PER_MILLE_SIGN, false, "1", 0.001, CONTENT, 1000},
    {"ppm", IDS_UNIT_PPM, true, "1", 1e-6, CONTENT, 1e6},
    {"g/t", IDS_UNIT_G_PER_T, true, "1", 1e-6, CONTENT, 1e6},
    {"µg/g", IDS_UNIT_UG_PER_G, true, "1", 1e-6, CONTENT, 1e6},
    {"karat", IDS_UNIT_KARAT, true, "1", 1.0 / 24, CONTENT, 24},
    {"kg/m2", IDS_UNIT_KG_PER_M2, true, "kg/m2", 1, AREA_MASS, 0},
    {"g/m2", IDS_UNIT_G_PER_M2, true, "kg/m2", 0.001, AREA_MASS, 0},
    {"g/cm2", IDS_UNIT_G_PER_CM2, true, "kg/m2", 10, AREA_MASS, 0},
    {"mg/cm2", IDS_UNIT_MG_PER_CM2, true, "kg/m2", 0.01, AREA_MASS, 0},
    {"kg/m3", IDS_UNIT_KG_PER_M3, true, "kg/m3", 1, CONTENT, 0},
    {"mg/l", IDS_UNIT_MG_PER_L, true, "kg/m3", 0.001, CONTENT, 0},
    {"µg/m3", IDS_UNIT_UG_PER_M3, true, "kg/m3", 1e-9, CONTENT, 0},
    {"m", IDS_UNIT_METRE, true, "m", 1, LENGTH, 0},
    {"cm", IDS_UNIT_CENTIMETRE, true, "m", 0.01, LENGTH, 0},
    {"µm", IDS_UNIT_MICROMETRE, true, "m", 1e-6, LENGTH, 0},
    {"µin", IDS_UNIT_MICROINCH, true, "m", 2.54e-8, LENGTH, 0},
};

const TUnit* CUnitTable::FindUnit(std::string_view symbol) const {
    std::string wanted(symbol);
    std::erase(wanted, '^');
    return FindBy(m_units, &TUnit::symbol, wanted);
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
        // A language that cannot show the per-mille sign has "?" in its place, and a name in words.
        if (row.name == IDS_UNIT_PER_MILLE_SIGN && name == "?")
            name = LoadText(IDS_UNIT_PER_MILLE_WORDS);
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
