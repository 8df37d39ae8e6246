#pragma once

#include "common/ByteStream.h"
#include "products/Product.h"

#include <filesystem>
#include <vector>

// Each method remembers the reference databases that it was used with, the current one first.

constexpr size_t MOST_DATABASES = 10;

// Empty when the method has none.
std::filesystem::path GetDatabasePath(const CProductMethod& method);

// Why a file cannot serve as reference database: nobody else may use it, and it must be writable and whole. An older
// form is brought up to date. `open` is the one that this program has open, which always can.
TStatus CheckDatabaseFile(const std::filesystem::path& path, const std::filesystem::path& open);
// The same check for the method's current database.
TStatus CheckCurrentDatabase(const CProductMethod& method, const std::filesystem::path& open);

// Makes a database the current one. False, and nothing changed, when it cannot be used. A full list forgets the one
// that was not used for longest, but never the default database.
bool SetDatabasePath(CProductMethod& method, const std::filesystem::path& path, const std::filesystem::path& open,
                     const std::filesystem::path& defaultDatabase);

// Forgets those whose file is gone; `keepCurrent` spares the current one. Gives their number.
int RemoveMissingDatabases(CProductMethod& method, bool keepCurrent);
// The current database is never removed.
void RemoveDatabase(CProductMethod& method, const std::filesystem::path& path);
void ReplaceDatabasePath(CProductMethod& method, const std::filesystem::path& path, const std::filesystem::path& by);

// The database paths of all methods of a product, each once. A method without a database gives an empty path.
std::vector<std::filesystem::path> CollectDatabasePaths(const CProduct& product);
void ReplaceDatabasePath(CProduct& product, const std::filesystem::path& path, const std::filesystem::path& by);

// The list as it stands in product files, with paths as seen from the products' folder.
void ReadDatabaseList(CByteReader& stream, CProductMethod& method, const std::filesystem::path& productsFolder);
void WriteDatabaseList(CByteWriter& stream, const CProductMethod& method, const std::filesystem::path& productsFolder);
