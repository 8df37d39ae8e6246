#include "alloys/AlloysDB.h"

#include "alloys/CreationScript.h"

#include <algorithm>

namespace AlloysDBSpace {

TStatus AlloysDB::Open(const std::filesystem::path& path) {
    const TStatus opened = m_file.Open(path, EOpenDatabase::ReadWrite);
    const bool readOnly = !opened && opened.Error().code == ERROR_ACCESS_REFUSED;
    return readOnly ? m_file.Open(path, EOpenDatabase::ReadOnly) : opened;
}

TStatus AlloysDB::OpenAndLoad(const std::filesystem::path& path) {
    const TStatus opened = Open(path);
    return opened ? Load() : opened;
}

TStatus AlloysDB::OpenQuickInfo(const std::filesystem::path& path) {
    const TStatus opened = Open(path);
    return opened ? ReadHeader() : opened;
}

TStatus AlloysDB::Recreate(const std::filesystem::path& path) {
    if (TStatus opened = m_file.Open(path, EOpenDatabase::CreateUtf16); !opened)
        return opened;
    const TStatus made = Transact([&]() -> TStatus {
        std::vector<std::string> tables;
        const TStatus read = m_file.ForEachRow(
            "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite\\_%' ESCAPE '\\';", {},
            [&](const CStatement& row) { tables.push_back(row.GetText(0)); });
        if (!read)
            return read;
        for (const std::string& table : tables)
            if (TStatus dropped = m_file.Execute("DROP TABLE IF EXISTS " + QuoteIdentifier(table)); !dropped)
                return dropped;
        return m_file.Execute(std::string(ALLOYSDB_CREATE));
    });
    return made ? Vacuum() : made;
}

TStatus AlloysDB::Vacuum() {
    return m_file.Execute("VACUUM;");
}

TStatus AlloysDB::Transact(const std::function<TStatus()>& work) {
    return m_file.Transact(work, [this](bool committed) {
        standards.ForEachKept([&](Standard& standard) { standard.alloys.Finish(committed); });
        alloys.Finish(committed);
        elements.Finish(committed);
        countries.Finish(committed);
        standards.Finish(committed);
    });
}

TStatus AlloysDB::WriteHeader() {
    return Transact([&]() -> TStatus {
        TStatus written = m_file.Run("DELETE FROM DBProperties;", {});
        for (auto property = header.properties.begin(); written && property != header.properties.end(); property++)
            written = m_file.Run("INSERT INTO DBProperties VALUES (?, ?);", {property->name, property->value});
        return written;
    });
}

// Finds pointers in a list that is sorted once.
template<class TEntity>
static auto IsAmong(std::vector<const TEntity*>& entities) {
    std::sort(entities.begin(), entities.end());
    return [&entities](const TEntity* entity) { return std::binary_search(entities.begin(), entities.end(), entity); };
}

void AlloysDB::Forget(std::vector<const Alloy*> gone) {
    const auto isGone = IsAmong(gone);
    standards.ForEachKept([&](Standard& standard) {
        for (std::vector<Alloy*>* list :
             {&standard.alloys.m_items, &standard.alloys.m_inserted, &standard.alloys.m_removed})
            std::erase_if(*list, isGone);
    });
}

void AlloysDB::Forget(std::vector<const Element*> gone) {
    const auto isGone = IsAmong(gone);
    alloys.ForEachKept([&](Alloy& alloy) {
        std::erase_if(alloy.elements, [&](const AlloyElement& limit) { return isGone(limit.element); });
    });
}

void AlloysDB::Forget(std::vector<const Country*> gone) {
    const auto isGone = IsAmong(gone);
    standards.ForEachKept([&](Standard& standard) {
        if (isGone(standard.country))
            standard.country = nullptr;
    });
}

} // namespace AlloysDBSpace
