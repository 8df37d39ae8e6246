#pragma once

#include "alloys/AlloyEntities.h"
#include "alloys/AlloysDBConnection.h"
#include "alloys/DbProperties.h"

#include <filesystem>
#include <functional>
#include <vector>

namespace AlloysDBSpace {

// One alloys database: its file and all of its content in memory. Open it once, in one of three ways.
//
// New and removed entities wait in the tables' logs until a store writes them; changed fields are written by an update,
// changed lists of grades by UpdateLinks. Every write is one transaction: after a failure the file is as it was, and
// memory still holds what the user wanted, so that the same write can be tried again. UndoChanges gives that up.
class AlloysDB {
  public:
    AlloysDB() = default;
    AlloysDB(const AlloysDB&) = delete;
    AlloysDB& operator=(const AlloysDB&) = delete;

    AlloyTable alloys{*this};
    StandardTable standards{*this};
    ElementTable elements{*this};
    CountryTable countries{*this};
    AlloysDBHeader header;

    TStatus OpenAndLoad(const std::filesystem::path& path);
    // Reads only the header.
    TStatus OpenQuickInfo(const std::filesystem::path& path);
    // Creates an empty database. An existing file loses all its tables.
    TStatus Recreate(const std::filesystem::path& path);

    // Runs the work as one transaction, together with the transactions inside it: a failure anywhere takes all of it
    // back and is the result.
    TStatus Transact(const std::function<TStatus()>& work);
    bool InTransaction() const { return m_file.InTransaction(); }

    // Reloads memory from the file. Stored entities keep their addresses and new ones are destroyed. When the file
    // cannot be read, nothing changes.
    TStatus UndoChanges();

    // These write what was added to the tables or removed from them.
    TStatus StoreAll();
    TStatus StoreElements() { return Store(elements); }
    TStatus StoreAlloys() { return Store(alloys); }
    TStatus StoreCountries() { return Store(countries); }
    TStatus StoreStandards() { return Store(standards); } // with the lists of grades of new standards

    // Writes the fields of an entity that is already stored: a grade with its limits, a standard with its list of
    // grades.
    template<class TEntity>
    TStatus Update(TEntity& entity);
    TStatus UpdateLinks(Standard& standard);
    TStatus WriteHeader();

    // Relations as the file holds them, in the order of the keys.
    TResult<std::vector<Standard*>> GetStandards(const Alloy& alloy);
    TResult<std::vector<Standard*>> FindUnusedStandards(); // those that list no grade
    TResult<std::vector<Country*>> FindUnusedCountries();  // those without a standard

    TStatus Vacuum();

  private:
    template<class TPointer>
    friend class TripleVec;

    TStatus Open(const std::filesystem::path& path);
    TStatus Load();
    TStatus ReadHeader();

    template<class TPointer>
    TStatus Store(TripleVec<TPointer>& table);
    TStatus Write(Alloy& alloy);
    TStatus Write(Standard& standard);
    TStatus Write(Country& country);
    TStatus Write(Element& element);
    TStatus WriteLinks(Standard& standard);

    // Takes entities that are about to be destroyed out of everything that refers to them.
    void Forget(std::vector<const Alloy*> gone);
    void Forget(std::vector<const Element*> gone);
    void Forget(std::vector<const Country*> gone);
    void Forget(const std::vector<const Standard*>&) {}

    AlloysDBConnection m_file;
};

} // namespace AlloysDBSpace
