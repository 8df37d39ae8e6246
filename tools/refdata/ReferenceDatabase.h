#pragma once

#include "platform/Result.h"

#include <filesystem>
#include <string_view>

// Writes the reference database of the default instrument, from the library's physics and the table data/elements.csv.
// On failure an existing file is as it was.
TStatus MakeReferenceDatabase(const std::filesystem::path& path, std::string_view elementTable);
