#include "alloys/AlloysDB.h"

#include <algorithm>

namespace AlloysDBSpace {

namespace {

// A row of any table: two texts and a number beside its key.
struct TEntityRow {
    int64_t key;
    std::string first;
    std::string second;
    int64_t number;
};

// What ties a grade to an element or a standard.
struct TRelationRow {
    int64_t alloy;
    int64_t other;
    double minimum;
    double maximum;
};

// Everything that a file holds, each list in the order of its keys.
struct TFileContent {
    std::vector<TEntityRow> alloys;
    std::vector<TEntityRow> countries;
    std::vector<TEntityRow> standards;
    std::vector<TEntityRow> elements;
    std::vector<TRelationRow> limits;
    std::vector<TRelationRow> links;
};

constexpr std::pair<std::vector<TEntityRow> TFileContent::*, const char*> ENTITIES[] = {
    {&TFileContent::alloys,
     "SELECT AlloyID, Names.String, Descriptions.String, 0 FROM Alloys"
     " LEFT JOIN Strings AS Names ON Alloys.NameStrID == Names.StringID"
     " LEFT JOIN Strings AS Descriptions ON Alloys.DescriptionStrID == Descriptions.StringID ORDER BY AlloyID;"},
    {&TFileContent::countries,
     "SELECT CountryID, String, NULL, 0 FROM Countries JOIN Strings ON NameStrID == StringID ORDER BY CountryID;"},
    {&TFileContent::standards,
     "SELECT StandardID, Names.String, Descriptions.String, CountryID FROM Standards"
     " LEFT JOIN Strings AS Names ON Standards.NameStrID == Names.StringID"
     " LEFT JOIN Strings AS Descriptions ON Standards.DescriptionStrID == Descriptions.StringID ORDER BY StandardID;"},
    {&TFileContent::elements, "SELECT ElementID, Name, FullName, AtomicNumber FROM Elements ORDER BY ElementID;"},
};

constexpr std::pair<std::vector<TRelationRow> TFileContent::*, const char*> RELATIONS[] = {
    {&TFileContent::limits, "SELECT AlloyID, ElementID, MinConcentration, MaxConcentration FROM AlloysElements"
                            " ORDER BY AlloyID, ElementID;"},
    {&TFileContent::links, "SELECT AlloyID, StandardID, 0, 0 FROM StandardsAlloys ORDER BY AlloyID, StandardID;"},
};

TStatus ReadContent(AlloysDBConnection& file, TFileContent& content) {
    for (const auto& [list, select] : ENTITIES) {
        auto& rows = content.*list;
        const TStatus read = file.ForEachRow(select, {}, [&](const CStatement& row) {
            rows.push_back({row.GetInt64(0), row.GetText(1), row.GetText(2), row.GetInt64(3)});
        });
        if (!read)
            return read;
    }
    for (const auto& [list, select] : RELATIONS) {
        auto& rows = content.*list;
        const TStatus read = file.ForEachRow(select, {}, [&](const CStatement& row) {
            rows.push_back({row.GetInt64(0), row.GetInt64(1), row.GetDouble(2), row.GetDouble(3)});
        });
        if (!read)
            return read;
        const auto isBeyond = [&](const TRelationRow& row) {
            return content.alloys.empty() || row.alloy > content.alloys.back().key;
        };
        if (std::ranges::any_of(rows, isBeyond))
            return TError{ERROR_DAMAGED, "The alloys database is damaged: it describes a grade that it does not hold."};
    }
    return {};
}

// In a table that is sorted by key.
template<class TTable>
auto FindSorted(const TTable& table, int64_t key) -> typename TTable::Entity* {
    const auto found = std::lower_bound(table.begin(), table.end(), key,
                                        [](const auto& entity, int64_t wanted) { return entity->id < wanted; });
    return found != table.end() && (*found)->id == key ? found->get() : nullptr;
}

} // namespace

TStatus AlloysDB::Load() {
    TFileContent content;
    const TStatus read = Transact([&] {
        const TStatus rows = ReadContent(m_file, content);
        return rows ? ReadHeader() : rows;
    });
    if (!read)
        return read;

    const auto fill = [](auto& table, std::vector<TEntityRow>& rows, auto take) {
        std::vector<int64_t> keys;
        for (const TEntityRow& row : rows)
            keys.push_back(row.key);
        table.Reset(keys);
        auto row = rows.begin();
        for (const auto& entity : table) {
            entity->name = std::move(row->first);
            take(*entity, *row++);
        }
    };
    fill(elements, content.elements, [](Element& element, TEntityRow& row) {
        element.fullName = std::move(row.second);
        element.atomicNumber = static_cast<int32_t>(row.number);
    });
    fill(countries, content.countries, [](Country&, TEntityRow&) {});
    fill(alloys, content.alloys, [](Alloy& alloy, TEntityRow& row) {
        alloy.description = std::move(row.second);
        alloy.elements.clear();
    });
    fill(standards, content.standards, [&](Standard& standard, TEntityRow& row) {
        standard.description = std::move(row.second);
        standard.country = FindSorted(countries, row.number);
        for (std::vector<Alloy*>* list :
             {&standard.alloys.m_items, &standard.alloys.m_inserted, &standard.alloys.m_removed})
            list->clear();
    });

    // Rows of grades, elements or standards that are not there mean nothing.
    const auto relate = [&](const std::vector<TRelationRow>& rows, auto& others, auto take) {
        auto alloy = alloys.begin();
        for (const TRelationRow& row : rows) {
            while ((*alloy)->id < row.alloy)
                alloy++;
            auto* other = FindSorted(others, row.other);
            if ((*alloy)->id == row.alloy && other)
                take(**alloy, *other, row);
        }
    };
    relate(content.limits, elements, [](Alloy& alloy, Element& element, const TRelationRow& row) {
        alloy.elements.push_back({&element, row.minimum, row.maximum});
    });
    relate(content.links, standards,
           [](Alloy& alloy, Standard& standard, const TRelationRow&) { standard.alloys.m_items.push_back(&alloy); });
    return {};
}

TStatus AlloysDB::UndoChanges() {
    if (InTransaction())
        return TError{ERROR_OWN_TEXT, "Changes cannot be undone while they are being stored"};
    return Load();
}

TStatus AlloysDB::ReadHeader() {
    AlloysDBHeader found;
    const TStatus properties =
        m_file.ForEachRow("SELECT Name, Value FROM DBProperties;", {}, [&](const CStatement& row) {
            found.properties.push_back({row.GetText(0), row.GetText(1)});
        });
    if (!properties)
        return properties;
    const TStatus count = m_file.ForEachRow("SELECT count(*) FROM Alloys;", {},
                                            [&](const CStatement& row) { found.alloyCount = row.GetInt(0); });
    if (count)
        header = std::move(found);
    return count;
}

} // namespace AlloysDBSpace
