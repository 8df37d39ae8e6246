#include "alloys/AlloysDB.h"

#include <utility>

namespace AlloysDBSpace {

template<class TPointer>
static auto Position(std::vector<TPointer>& list, const typename std::pointer_traits<TPointer>::element_type& entity) {
    return std::find_if(list.begin(), list.end(),
                        [&](const TPointer& item) { return std::to_address(item) == &entity; });
}

template<class TEntity>
static std::unique_ptr<TEntity> MakeEntity([[maybe_unused]] AlloysDB& db) {
    if constexpr (std::is_constructible_v<TEntity, AlloysDB&>)
        return std::make_unique<TEntity>(db);
    else
        return std::make_unique<TEntity>();
}

template<class TPointer>
auto TripleVec<TPointer>::AddNew() -> Entity* requires IS_TABLE {
    if (m_db.InTransaction())
        return nullptr;
    m_items.push_back(MakeEntity<Entity>(m_db));
    m_inserted.push_back(m_items.back().get());
    return m_inserted.back();
}

template<class TPointer>
bool TripleVec<TPointer>::Add(Entity& entity) {
    if (m_db.InTransaction())
        return false;
    if (const auto removed = Position(m_removed, entity); removed != m_removed.end()) {
        m_items.push_back(std::move(*removed));
        m_removed.erase(removed);
        return true;
    }
    const bool listed = Position(m_items, entity) != m_items.end();
    if constexpr (!IS_TABLE) {
        if (!listed) {
            m_items.push_back(&entity);
            m_inserted.push_back(&entity);
        }
        return true;
    }
    return listed;
}

template<class TPointer>
bool TripleVec<TPointer>::Remove(Entity& entity) {
    const auto item = Position(m_items, entity);
    if (m_db.InTransaction() || item == m_items.end())
        return false;
    TPointer taken = std::move(*item);
    m_items.erase(item);
    LogRemoval(std::move(taken));
    return true;
}

template<class TPointer>
bool TripleVec<TPointer>::RemoveAll() {
    if (m_db.InTransaction())
        return false;
    for (TPointer& item : std::exchange(m_items, {}))
        LogRemoval(std::move(item));
    return true;
}

template<class TPointer>
void TripleVec<TPointer>::LogRemoval(TPointer taken) {
    const auto added = std::find(m_inserted.begin(), m_inserted.end(), std::to_address(taken));
    if (added == m_inserted.end()) {
        m_removed.push_back(std::move(taken));
        return;
    }
    m_inserted.erase(added);
    if constexpr (IS_TABLE)
        m_db.Forget(std::vector<const Entity*>{taken.get()});
}

template<class TPointer>
void TripleVec<TPointer>::Reset(const std::vector<int64_t>& keys) requires IS_TABLE {
    std::vector<TPointer> known = std::exchange(m_items, {});
    std::move(m_removed.begin(), m_removed.end(), std::back_inserter(known));
    m_removed.clear();
    m_inserted.clear();

    const auto before = [](const TPointer& a, const TPointer& b) { return a->id < b->id; };
    std::sort(known.begin(), known.end(), before);
    auto next = known.begin();
    m_items.reserve(keys.size());
    for (const int64_t key : keys) {
        while (next != known.end() && (*next)->id < key)
            next++;
        if (next != known.end() && (*next)->id == key) {
            m_items.push_back(std::move(*next++));
            continue;
        }
        m_items.push_back(MakeEntity<Entity>(m_db));
        m_items.back()->id = key;
    }
}

template<class TPointer>
void TripleVec<TPointer>::Finish(bool committed) {
    if (!std::exchange(m_written, false))
        return;
    if constexpr (IS_TABLE) {
        if (!committed) {
            for (Entity* entity : m_inserted)
                entity->id = 0;
            for (const TPointer& entity : m_removed)
                entity->deleted = false;
            return;
        }
        std::vector<const Entity*> gone;
        for (const TPointer& entity : m_removed)
            gone.push_back(entity.get());
        m_db.Forget(std::move(gone));
    }
    if (committed) {
        m_inserted.clear();
        m_removed.clear();
    }
}

template class TripleVec<std::unique_ptr<Alloy>>;
template class TripleVec<std::unique_ptr<Standard>>;
template class TripleVec<std::unique_ptr<Element>>;
template class TripleVec<std::unique_ptr<Country>>;
template class TripleVec<Alloy*>;

} // namespace AlloysDBSpace
