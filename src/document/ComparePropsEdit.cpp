#include "document/ComparePropsEdit.h"

#include "document/Ids.h"
#include "platform/Resources.h"

#include <QChar>

#include <algorithm>

CComparePropsEdit::CComparePropsEdit(const CComparison& comparison, EEntryId entry, ETermOrder order) {
    const TCompareSpectrum* edited = comparison.Find(entry);
    if (edited) {
        properties = {.name = edited->Name, .colour = edited->Colour, .drawMode = edited->DrawMode};
        m_isCombination = !edited->HasOwnSpectrum();
        m_subject = edited->Path.empty() ? edited->DisplayName() : edited->Path.string();
    } else {
        properties = {.name = LoadText(IDS_NEW_COMBINATION_NAME),
                      .colour = TComparePalette(comparison.Palette()).AllocColour()};
        const int32_t number = comparison.MaxInstanceNumber(properties.name).value_or(-1) + 1;
        m_subject = TCompareSpectrum{.Name = properties.name, .InstanceNumber = number}.DisplayName();
    }

    const auto dependents = edited ? comparison.Dependents(entry) : std::vector<const TCompareSpectrum*>();
    for (const TCompareSpectrum& other : comparison.Entries())
        if (&other != edited && std::ranges::count(dependents, &other) == 0) {
            const TCompareTerm* term = edited ? edited->FindTerm(other.Id) : nullptr;
            m_rows.push_back({other.Id, m_rows.size(), other.DisplayName(), term ? term->Factor : 0});
        }
    Sort(order);
}

bool CComparePropsEdit::SetFactor(size_t row, std::string_view text) {
    const std::optional<double> factor = text.empty() ? 1 : ParseDouble(TrimText(text));
    if (!factor)
        return false;
    m_rows[row].factor = *factor;
    m_factorsChanged = true;
    Sort(m_order);
    return true;
}

void CComparePropsEdit::SortByName() {
    Sort(m_order == ETermOrder::AsListed ? ETermOrder::ByName : ETermOrder::AsListed);
}

void CComparePropsEdit::SortByFactor() {
    Sort(m_order == ETermOrder::FactorDescending ? ETermOrder::FactorAscending : ETermOrder::FactorDescending);
}

static bool Precedes(const CComparePropsEdit::TRow& a, const CComparePropsEdit::TRow& b, ETermOrder order) {
    switch (order) {
    case ETermOrder::ByName:
        return a.name < b.name;
    case ETermOrder::FactorDescending: // the entries that are not used come last
        if (a.factor == 0 && b.factor == 0)
            return a.name < b.name;
        return a.factor != 0 && (b.factor == 0 || a.factor > b.factor);
    case ETermOrder::FactorAscending:
        return std::tie(a.factor, a.name) < std::tie(b.factor, b.name);
    default:
        return a.position < b.position;
    }
}

void CComparePropsEdit::Sort(ETermOrder order) {
    m_order = order;
    std::ranges::stable_sort(m_rows, [order](const TRow& a, const TRow& b) { return Precedes(a, b, order); });
}

bool CComparePropsEdit::IsNameValid() const {
    for (size_t position = 0; position < properties.name.size();)
        if (QChar::isLetterOrNumber(NextCharacter(properties.name, position)))
            return true;
    return false;
}

TCompareProperties CComparePropsEdit::Result() const {
    TCompareProperties result = properties;
    if (m_factorsChanged) {
        result.terms.emplace();
        for (const TRow& row : m_rows)
            if (row.factor != 0)
                result.terms->push_back({row.entry, row.factor});
    }
    return result;
}
