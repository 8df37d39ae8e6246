#pragma once

#include "platform/Database.h"

#include <filesystem>
#include <optional>

// Reference databases of former versions of the program belong to another engine. Each is converted when it is first
// opened: a new file takes its name, and the original stays as it was under the name "NAME.mdb.former".

bool IsFormerDatabase(const std::filesystem::path& path);

// After a failure nothing has changed.
TStatus ConvertFormerDatabase(const std::filesystem::path& path);

// The original of a converted database, for the message to the user; only the first call after the conversion gives it.
std::optional<std::filesystem::path> TakeFormerDatabase(CDatabase& database);
