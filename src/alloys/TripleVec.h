#pragma once

#include "platform/Text.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <string_view>
#include <type_traits>
#include <vector>

namespace AlloysDBSpace {

class AlloysDB;

// The entities of one table in memory, with two logs: what was added and what was removed since the last commit. A
// store writes the logs; the commit empties them, a rollback keeps them for the next attempt. While a transaction is
// open every change is refused.
// A list of std::unique_ptr is a table and owns its entities; one of plain pointers refers to those of a table.
template<class TPointer>
class TripleVec {
  public:
    using Entity = typename std::pointer_traits<TPointer>::element_type;
    static constexpr bool IS_TABLE = !std::is_pointer_v<TPointer>;

    explicit TripleVec(AlloysDB& db) : m_db(db) {}
    TripleVec(const TripleVec&) = delete;
    TripleVec& operator=(const TripleVec&) = delete;

    // In the order of the keys after a load, then in the order of adding.
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }
    size_t Count() const { return m_items.size(); }
    bool HasPendingChanges() const { return !m_inserted.empty() || !m_removed.empty(); }

    // The first that fits, or none. Names are compared without regard to case; an element's name is its symbol.
    Entity* FindByKey(int64_t key) const {
        return Find([&](const Entity& entity) { return entity.id == key; });
    }
    Entity* FindByName(std::string_view name) const {
        return Find([&](const Entity& entity) { return EqualNoCase(entity.name, name); });
    }
    Entity* FindByAtomicNumber(int32_t number) const requires requires(const Entity& entity) { entity.atomicNumber; }
    {
        return Find([&](const Entity& entity) { return entity.atomicNumber == number; });
    }

    // A new, empty entity of a table; none when refused.
    Entity* AddNew() requires IS_TABLE;
    // Takes a removed entity back. A list that refers takes any entity of its database, once.
    bool Add(Entity& entity);
    // What was never stored is gone at once, and with it everything that refers to it.
    bool Remove(Entity& entity);
    bool RemoveAll();

  private:
    friend class AlloysDB;

    template<class TCondition>
    Entity* Find(TCondition condition) const {
        const auto found = std::find_if(begin(), end(), [&](const TPointer& item) { return condition(*item); });
        return found == end() ? nullptr : std::to_address(*found);
    }
    void LogRemoval(TPointer taken);

    // Also visits removed entities whose removal is not yet committed, because they can come back.
    template<class TWork>
    void ForEachKept(TWork work) {
        for (const std::vector<TPointer>* list : {&m_items, &m_removed})
            for (const TPointer& item : *list)
                work(*item);
    }
    // Makes this a table of exactly these keys, in this order, without pending changes. Stored entities keep their
    // addresses.
    void Reset(const std::vector<int64_t>& keys) requires IS_TABLE;
    // Called when the transaction that wrote the logs has ended.
    void Finish(bool committed);

    AlloysDB& m_db;
    std::vector<TPointer> m_items;
    std::vector<Entity*> m_inserted; // all of them in m_items
    std::vector<TPointer> m_removed; // none of them in m_items
    bool m_written = false;          // by the open transaction
};

} // namespace AlloysDBSpace
