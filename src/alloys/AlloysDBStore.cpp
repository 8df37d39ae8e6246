#include "alloys/AlloysDB.h"
#include "alloys/StoredTexts.h"

namespace AlloysDBSpace {

template<class TEntity>
static const TTableStatements RowsOf;
template<>
const TTableStatements RowsOf<Alloy> = MakeTableStatements("Alloys", "AlloyID", {"NameStrID", "DescriptionStrID"}, 2);
template<>
const TTableStatements RowsOf<Standard> = MakeTableStatements("Standards", "StandardID",
                                                              {"NameStrID", "DescriptionStrID", "CountryID"}, 2);
template<>
const TTableStatements RowsOf<Country> = MakeTableStatements("Countries", "CountryID", {"NameStrID"}, 1);
template<>
const TTableStatements RowsOf<Element> = MakeTableStatements("Elements", "ElementID",
                                                             {"Name", "FullName", "AtomicNumber"}, 0);

static TError RuleBroken(const char* text) {
    return {ERROR_OWN_TEXT, text};
}

static constexpr const char* NOT_STORED = "Primary key must not be zero";

static bool IsStored(const TStoredRow& row) {
    return row.id != 0 && !row.deleted;
}

TStatus AlloysDB::StoreAll() {
    // Rows that others refer to are stored first, so that their keys are known.
    return Transact([&]() -> TStatus {
        for (const auto store :
             {&AlloysDB::StoreElements, &AlloysDB::StoreAlloys, &AlloysDB::StoreCountries, &AlloysDB::StoreStandards})
            if (TStatus stored = (this->*store)(); !stored)
                return stored;
        return {};
    });
}

TStatus AlloysDB::UpdateLinks(Standard& standard) {
    return Transact([&]() -> TStatus { return IsStored(standard) ? WriteLinks(standard) : RuleBroken(NOT_STORED); });
}

template<class TPointer>
TStatus AlloysDB::Store(TripleVec<TPointer>& table) {
    return Transact([&]() -> TStatus {
        table.m_written = true;
        for (const TPointer& entity : table.m_removed) {
            if (TStatus deleted = DeleteRow(m_file, RowsOf<typename TripleVec<TPointer>::Entity>, entity->id); !deleted)
                return deleted;
            entity->deleted = true;
        }
        for (auto* entity : table.m_inserted) {
            if (entity->id != 0)
                return RuleBroken("Primary key of new element must be zero");
            if (TStatus written = Write(*entity); !written)
                return written;
        }
        return {};
    });
}

template<class TEntity>
TStatus AlloysDB::Update(TEntity& entity) {
    return Transact([&]() -> TStatus { return IsStored(entity) ? Write(entity) : RuleBroken(NOT_STORED); });
}

TStatus AlloysDB::Write(Alloy& alloy) {
    const auto texts = StoreTexts(m_file, {alloy.name, alloy.description});
    if (!texts)
        return texts.Error();
    if (TStatus written = WriteRow(m_file, RowsOf<Alloy>, alloy.id, *texts); !written)
        return written;
    if (TStatus cleared = m_file.Run("DELETE FROM AlloysElements WHERE AlloyID == ?;", {alloy.id}); !cleared)
        return cleared;
    for (const AlloyElement& limit : alloy.elements) {
        if (limit.element->deleted)
            continue;
        if (limit.element->id == 0)
            return RuleBroken(NOT_STORED);
        if (TStatus written = m_file.Run("INSERT INTO AlloysElements VALUES (?, ?, ?, ?);",
                                         {alloy.id, limit.element->id, limit.minConcentration, limit.maxConcentration});
            !written)
            return written;
    }
    return {};
}

TStatus AlloysDB::Write(Standard& standard) {
    auto columns = StoreTexts(m_file, {standard.name, standard.description});
    if (!columns)
        return columns.Error();
    columns->emplace_back();
    if (standard.country && !standard.country->deleted) {
        if (standard.country->id == 0)
            return RuleBroken(NOT_STORED);
        columns->back() = standard.country->id;
    }
    const TStatus written = WriteRow(m_file, RowsOf<Standard>, standard.id, *columns);
    return written ? WriteLinks(standard) : written;
}

TStatus AlloysDB::WriteLinks(Standard& standard) {
    if (std::exchange(standard.alloys.m_written, true))
        return {}; // this transaction has already written them
    const std::pair<const char*, const std::vector<Alloy*>&> changes[] = {
        {"DELETE FROM StandardsAlloys WHERE StandardID == ? AND AlloyID == ?;", standard.alloys.m_removed},
        {"INSERT INTO StandardsAlloys VALUES (?, ?);", standard.alloys.m_inserted},
    };
    for (const auto& [change, grades] : changes)
        for (const Alloy* alloy : grades) {
            if (alloy->deleted)
                continue;
            if (alloy->id == 0)
                return RuleBroken(NOT_STORED);
            if (TStatus written = m_file.Run(change, {standard.id, alloy->id}); !written)
                return written;
        }
    return {};
}

TStatus AlloysDB::Write(Country& country) {
    if (country.name.empty())
        return RuleBroken("A country needs a name");
    const auto texts = StoreTexts(m_file, {country.name});
    return texts ? WriteRow(m_file, RowsOf<Country>, country.id, *texts) : TStatus(texts.Error());
}

TStatus AlloysDB::Write(Element& element) {
    return WriteRow(m_file, RowsOf<Element>, element.id,
                    {element.name, element.fullName, static_cast<int64_t>(element.atomicNumber)});
}

template TStatus AlloysDB::Store(AlloyTable&);
template TStatus AlloysDB::Store(StandardTable&);
template TStatus AlloysDB::Store(ElementTable&);
template TStatus AlloysDB::Store(CountryTable&);
template TStatus AlloysDB::Update(Alloy&);
template TStatus AlloysDB::Update(Standard&);
template TStatus AlloysDB::Update(Element&);
template TStatus AlloysDB::Update(Country&);

template<class TList>
static auto FindAll(const TList& list, const TResult<std::vector<int64_t>>& keys)
    -> TResult<std::vector<typename TList::Entity*>> {
    if (!keys)
        return keys.Error();
    std::vector<typename TList::Entity*> found;
    for (const int64_t key : *keys)
        if (auto* entity = list.FindByKey(key))
            found.push_back(entity);
    return found;
}

TResult<std::vector<Standard*>> AlloysDB::GetStandards(const Alloy& alloy) {
    return FindAll(standards, m_file.ReadKeys("SELECT StandardID FROM StandardsAlloys WHERE AlloyID == ?"
                                              " ORDER BY StandardID;",
                                              {alloy.id}));
}

TResult<std::vector<Standard*>> AlloysDB::FindUnusedStandards() {
    return FindAll(standards, m_file.ReadKeys("SELECT StandardID FROM Standards WHERE StandardID NOT IN"
                                              " (SELECT StandardID FROM StandardsAlloys) ORDER BY StandardID;"));
}

TResult<std::vector<Country*>> AlloysDB::FindUnusedCountries() {
    return FindAll(countries, m_file.ReadKeys("SELECT CountryID FROM Countries WHERE CountryID NOT IN"
                                              " (SELECT CountryID FROM Standards WHERE CountryID IS NOT NULL)"
                                              " ORDER BY CountryID;"));
}

} // namespace AlloysDBSpace
