#pragma once

#include "alloys/AlloysDB.h"

// Edits that span several entities.
namespace AlloysDBSpace {

// Writes the header and the table of elements into a file that Recreate has just made.
TStatus InitNewDatabase(AlloysDB& db, EDbType type);

// Empties a grade and takes it out of the standards that list it; the caller fills and writes it.
void ResetAlloy(AlloysDB& db, Alloy& alloy);

// The results hold each standard or country once.
std::vector<Standard*> StandardsOfAlloys(const AlloysDB& db, const std::vector<Alloy*>& alloys);
std::vector<Country*> CountriesOfStandards(const std::vector<Standard*>& standards);

// Stores the changed lists of grades of all standards, in one transaction.
TStatus StoreAllStandardLinks(AlloysDB& db);
TStatus UpdateAlloys(AlloysDB& db, const std::vector<Alloy*>& alloys);

// Compacts the file; before that, removes standards without grades and countries without standards when asked to.
TStatus OptimizeAlloysDB(AlloysDB& db, bool removeUnused);

} // namespace AlloysDBSpace
