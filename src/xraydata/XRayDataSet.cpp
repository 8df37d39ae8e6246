#include "xraydata/XRayDataSet.h"

#include "platform/Text.h"
#include "xraydata/Symbols.h"

#include <algorithm>
#include <tuple>

const char* TCharacterLine::Name() const {
    return Line == LINE_OTHER ? LineText.c_str() : LineName(Line);
}

void TCharacterLine::SetName(std::string_view name) {
    Line = LineFromName(name);
    LineText.clear();
    if (Line == LINE_NONE) {
        Line = LINE_OTHER;
        LineText = CutText(name, 7);
    }
}

template<class TTable, class... TMembers>
static void SortBy(TTable& table, TMembers... members) {
    std::ranges::sort(table, {}, [=](const auto& row) { return std::make_tuple(row.*members...); });
}

void TXRayDataSet::SortTables() {
    SortBy(Elements, &TXRayElement::Atomic);
    SortBy(PrimaryBeamLines, &TPrimaryBeamLine::Energy);
    SortBy(CharacterLines, &TCharacterLine::Atomic, &TCharacterLine::Energy);
    SortBy(AbsorptionEdges, &TAbsorptionEdge::Atomic, &TAbsorptionEdge::Energy);
    SortBy(DetectorEffects, &TEnergyEffect::Energy);
    SortBy(NonEscapeEffects, &TEnergyEffect::Energy);
    SortBy(CosterKronigTotalProbabs, &TCosterKronigProbability::Atomic, &TCosterKronigProbability::SrcEdge,
           &TCosterKronigProbability::DstEdge);
}

template<class TTable>
static auto RowsOfElement(TTable& table, int32_t number) {
    const auto rows = std::ranges::equal_range(table, number, {}, &TTable::value_type::Atomic);
    return std::span(rows.begin(), rows.end());
}

template<class TRow>
static TRow* FirstOf(std::span<TRow> rows) {
    return rows.empty() ? nullptr : rows.data();
}

template<class TRow, class TMatch>
static TRow* FindRow(std::span<TRow> rows, TMatch match) {
    const auto row = std::ranges::find_if(rows, match);
    return row != rows.end() ? &*row : nullptr;
}

std::span<const TCharacterLine> TXRayDataSet::GetElementLines(int32_t number) const {
    return RowsOfElement(CharacterLines, number);
}

std::span<TCharacterLine> TXRayDataSet::GetElementLines(int32_t number) {
    return RowsOfElement(CharacterLines, number);
}

std::span<const TAbsorptionEdge> TXRayDataSet::GetElementEdges(int32_t number) const {
    return RowsOfElement(AbsorptionEdges, number);
}

std::span<const TCosterKronigProbability> TXRayDataSet::GetCosterKronigProbabs(int32_t number) const {
    return RowsOfElement(CosterKronigTotalProbabs, number);
}

const TXRayElement* TXRayDataSet::FindElement(int32_t number) const {
    return FirstOf(RowsOfElement(Elements, number));
}

TXRayElement* TXRayDataSet::FindElement(int32_t number) {
    return FirstOf(RowsOfElement(Elements, number));
}

int32_t TXRayDataSet::GetAnalyticalSeries(int32_t number) const {
    const TXRayElement* element = FindElement(number);
    return element ? element->AnalytSeries : SERIES_NONE;
}

const TCharacterLine* TXRayDataSet::FindLine(int32_t number, int32_t line) const {
    return FindRow(GetElementLines(number), [=](const TCharacterLine& row) { return row.Line == line; });
}

const TCosterKronigProbability* TXRayDataSet::FindCosterKronigProbab(int32_t number, int32_t from, int32_t to) const {
    return FindRow(GetCosterKronigProbabs(number),
                   [=](const TCosterKronigProbability& row) { return row.SrcEdge == from && row.DstEdge == to; });
}

static double InterpolateEffect(const std::vector<TEnergyEffect>& table, double energy) {
    if (table.size() < 2)
        return table.empty() ? 0 : std::clamp(table[0].Effect, 0.0, 1.0);
    const auto above = std::ranges::lower_bound(table, energy, {}, &TEnergyEffect::Energy) - table.begin();
    const size_t second = std::clamp<size_t>(above, 1, table.size() - 1);
    const TEnergyEffect& a = table[second - 1];
    const TEnergyEffect& b = table[second];
    const double effect = a.Effect + (b.Effect - a.Effect) / (b.Energy - a.Energy) * (energy - a.Energy);
    return effect > 0 ? std::min(effect, 1.0) : 0; // also for what is no number
}

double TXRayDataSet::GetDetectorEffect(double energy) const {
    return InterpolateEffect(DetectorEffects, energy);
}
double TXRayDataSet::GetNonEscapeEffect(double energy) const {
    return InterpolateEffect(NonEscapeEffects, energy);
}
