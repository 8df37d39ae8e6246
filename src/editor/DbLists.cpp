#include "editor/DbLists.h"

#include "editor/AlloyTexts.h"
#include "platform/Text.h"

namespace Kez {

template<class TRow, class TTable>
static std::vector<TRow*> RowsOf(const TTable& table) {
    std::vector<TRow*> rows;
    for (const auto& entity : table)
        rows.push_back(entity.get());
    return rows;
}

CElementListData::CElementListData(const AlloysDB& db) : m_rows(RowsOf<const Element>(db.elements)) {}

std::string CElementListData::GetItemText(int item, int column) const {
    const Element& element = Row(item);
    return column == ELEMENT_COLUMN_NUMBER   ? std::to_string(element.atomicNumber)
           : column == ELEMENT_COLUMN_SYMBOL ? element.name
                                             : element.fullName;
}

std::vector<int> CElementListData::Sort(int column, int order) {
    return SortRows(m_rows, order, [column](const Element* a, const Element* b) {
        return column == ELEMENT_COLUMN_NUMBER   ? a->atomicNumber - b->atomicNumber
               : column == ELEMENT_COLUMN_SYMBOL ? CompareNoCase(a->name, b->name)
                                                 : CompareNoCase(a->fullName, b->fullName);
    });
}

CStandardListData::CStandardListData(const AlloysDB& db) : m_rows(RowsOf<Standard>(db.standards)) {}

void CStandardListData::Remove(const std::vector<int>& items) {
    for (auto item = items.rbegin(); item != items.rend(); item++)
        m_rows.erase(m_rows.begin() + *item);
}

static std::string CountryName(const Standard& standard) {
    return standard.country ? standard.country->name : "";
}

std::string CStandardListData::GetItemText(int item, int column) const {
    const Standard& standard = Row(item);
    switch (column) {
    case STANDARD_COLUMN_NAME:
        return standard.name;
    case STANDARD_COLUMN_DESCRIPTION:
        return ShortText(standard.description);
    case STANDARD_COLUMN_COUNTRY:
        return CountryName(standard);
    }
    return std::to_string(standard.alloys.Count());
}

std::vector<int> CStandardListData::Sort(int column, int order) {
    const auto compare = [column](const Standard* a, const Standard* b) {
        int result = 0;
        if (column == STANDARD_COLUMN_DESCRIPTION)
            result = CompareNoCase(a->description, b->description);
        else if (column == STANDARD_COLUMN_COUNTRY)
            result = CompareNoCase(CountryName(*a), CountryName(*b));
        else if (column == STANDARD_COLUMN_ALLOYS)
            result = static_cast<int>(a->alloys.Count()) - static_cast<int>(b->alloys.Count());
        return result ? result : CompareNoCase(a->name, b->name);
    };
    return SortRows(m_rows, order, compare);
}

} // namespace Kez
