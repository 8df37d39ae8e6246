#include "editor/AlloyListData.h"

#include "alloys/AlloyEdits.h"
#include "alloys/CompositionLimits.h"
#include "platform/Text.h"

#include <unordered_set>

namespace Kez {

CAlloyListData::RowsByAlloy CAlloyListData::FindRows() {
    RowsByAlloy rows;
    for (TAlloyRow& row : m_rows)
        rows.emplace(row.alloy, &row);
    return rows;
}

void CAlloyListData::SetModel(const AlloysDB* model) {
    m_model = model;
    m_rows.clear();
    if (!model)
        return;
    for (const auto& alloy : model->alloys)
        m_rows.push_back({alloy.get()});
    UpdateStandards();
}

void CAlloyListData::UpdateStandards() {
    for (TAlloyRow& row : m_rows)
        row = {row.alloy};
    const RowsByAlloy rows = FindRows();
    for (const auto& standard : m_model->standards)
        for (const Alloy* alloy : standard->alloys)
            if (const auto row = rows.find(alloy); row != rows.end())
                row->second->standards.push_back(standard.get());
}

void CAlloyListData::Add(const std::vector<Alloy*>& alloys) {
    for (Alloy* alloy : alloys)
        m_rows.push_back({alloy});
    UpdateStandards();
}

void CAlloyListData::Remove(const std::vector<Alloy*>& alloys) {
    const std::unordered_set<const Alloy*> gone(alloys.begin(), alloys.end());
    std::erase_if(m_rows, [&](const TAlloyRow& row) { return gone.contains(row.alloy); });
}

int CAlloyListData::FindRow(const Alloy* alloy) const {
    const auto found = std::ranges::find(m_rows, alloy, &TAlloyRow::alloy);
    return found == m_rows.end() ? -1 : static_cast<int>(found - m_rows.begin());
}

static std::string MakeText(const TAlloyRow& row, int column) {
    std::vector<std::string> names;
    switch (column) {
    case COLUMN_NAME:
        return row.alloy->name;
    case COLUMN_DESCRIPTION:
        return ShortText(row.alloy->description);
    case COLUMN_COMPOSITION:
        for (const AlloyElement& limit : row.alloy->elements)
            names.push_back(FormatCompositionLimit(limit));
        return JoinShort(names);
    case COLUMN_STANDARDS:
        for (const Standard* standard : row.standards)
            names.push_back(standard->name);
        break;
    case COLUMN_COUNTRIES:
        for (const Country* country : CountriesOfStandards(row.standards))
            names.push_back(country->name);
        break;
    }
    return JoinShort(SortedNames(std::move(names)));
}

const std::string& CAlloyListData::Text(const TAlloyRow& row, int column) const {
    std::optional<std::string>& text = row.texts[column];
    if (!text)
        text = MakeText(row, column);
    return *text;
}

std::string CAlloyListData::GetItemText(int item, int column) const {
    return Text(m_rows[item], column);
}

std::vector<int> CAlloyListData::Sort(int column, int order) {
    if (m_rows.empty())
        return {}; // there may be no model
    const auto byName = [](const Alloy& a, const Alloy& b) { return CompareNoCase(a.name, b.name); };
    switch (column) {
    case COLUMN_NAME:
        return SortRows(m_rows, order,
                        [&](const TAlloyRow& a, const TAlloyRow& b) { return byName(*a.alloy, *b.alloy); });
    case COLUMN_DESCRIPTION:
        return SortRows(m_rows, order, [](const TAlloyRow& a, const TAlloyRow& b) {
            return CompareNoCase(a.alloy->description, b.alloy->description);
        });
    case COLUMN_COMPOSITION:
        return SortRows(m_rows, order, [&](const TAlloyRow& a, const TAlloyRow& b) {
            return CompareNoCase(Text(a, COLUMN_COMPOSITION), Text(b, COLUMN_COMPOSITION));
        });
    }
    PlaceByStandards(column == COLUMN_COUNTRIES);
    return SortRows(m_rows, order, [&](const TAlloyRow& a, const TAlloyRow& b) {
        return a.place != b.place ? a.place - b.place : byName(*a.alloy, *b.alloy);
    });
}

// Gives each row the place of its first standard, by country and name or by name alone; 0 without a standard.
void CAlloyListData::PlaceByStandards(bool byCountry) {
    std::vector<const Standard*> standards;
    for (const auto& standard : m_model->standards)
        standards.push_back(standard.get());
    const auto countryName = [](const Standard* standard) {
        return standard->country ? std::string_view(standard->country->name) : std::string_view();
    };
    std::ranges::sort(standards, [&](const Standard* a, const Standard* b) {
        const int countries = byCountry ? CompareNoCase(countryName(a), countryName(b)) : 0;
        return countries ? countries < 0 : CompareNoCase(a->name, b->name) < 0;
    });
    for (TAlloyRow& row : m_rows)
        row.place = 0;
    const RowsByAlloy rows = FindRows();
    int place = 0;
    for (const Standard* standard : standards) {
        place++;
        for (const Alloy* alloy : standard->alloys)
            if (const auto row = rows.find(alloy); row != rows.end() && row->second->place == 0)
                row->second->place = place;
    }
}

} // namespace Kez
