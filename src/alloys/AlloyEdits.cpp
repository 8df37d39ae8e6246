#include "alloys/AlloyEdits.h"

#include "common/Elements.h"

#include <algorithm>

namespace AlloysDBSpace {

TStatus InitNewDatabase(AlloysDB& db, EDbType type) {
    db.header.properties = BuildNewHeader(type);
    for (int number = 1; number <= LAST_ELEMENT; number++) {
        if (db.elements.FindByAtomicNumber(number))
            continue;
        const TElementInfo* info = GetElementInfo(number);
        Element* element = db.elements.AddNew();
        element->name = info->symbol;
        element->fullName = info->latinName;
        element->atomicNumber = number;
    }
    return db.Transact([&] {
        const TStatus written = db.WriteHeader();
        return written ? db.StoreElements() : written;
    });
}

void ResetAlloy(AlloysDB& db, Alloy& alloy) {
    for (const auto& standard : db.standards)
        standard->alloys.Remove(alloy);
    alloy.name.clear();
    alloy.description.clear();
    alloy.elements.clear();
}

std::vector<Standard*> StandardsOfAlloys(const AlloysDB& db, const std::vector<Alloy*>& alloys) {
    std::vector<Alloy*> sorted = alloys;
    std::sort(sorted.begin(), sorted.end());
    std::vector<Standard*> found;
    for (const auto& standard : db.standards)
        if (std::any_of(standard->alloys.begin(), standard->alloys.end(),
                        [&](Alloy* alloy) { return std::binary_search(sorted.begin(), sorted.end(), alloy); }))
            found.push_back(standard.get());
    return found;
}

std::vector<Country*> CountriesOfStandards(const std::vector<Standard*>& standards) {
    std::vector<Country*> found;
    for (const Standard* standard : standards)
        if (standard->country && std::find(found.begin(), found.end(), standard->country) == found.end())
            found.push_back(standard->country);
    return found;
}

TStatus StoreAllStandardLinks(AlloysDB& db) {
    return db.Transact([&]() -> TStatus {
        for (const auto& standard : db.standards)
            if (standard->alloys.HasPendingChanges())
                if (TStatus stored = db.UpdateLinks(*standard); !stored)
                    return stored;
        return {};
    });
}

TStatus UpdateAlloys(AlloysDB& db, const std::vector<Alloy*>& alloys) {
    return db.Transact([&]() -> TStatus {
        for (Alloy* alloy : alloys)
            if (TStatus updated = db.Update(*alloy); !updated)
                return updated;
        return {};
    });
}

template<class TTable, class TUnused>
static TStatus RemoveUnused(TTable& table, const TResult<TUnused>& unused, const std::function<TStatus()>& store) {
    if (!unused)
        return unused.Error();
    for (auto* entity : *unused)
        table.Remove(*entity);
    return store();
}

TStatus OptimizeAlloysDB(AlloysDB& db, bool removeUnused) {
    if (removeUnused) {
        // Countries come second: some are unused only when their standards are gone.
        if (TStatus removed = RemoveUnused(db.standards, db.FindUnusedStandards(), [&] { return db.StoreStandards(); });
            !removed)
            return removed;
        if (TStatus removed = RemoveUnused(db.countries, db.FindUnusedCountries(), [&] { return db.StoreCountries(); });
            !removed)
            return removed;
    }
    return db.Vacuum();
}

} // namespace AlloysDBSpace
