#pragma once

#include "editor/OpenAlloysDb.h"

#include <string>

namespace Kez {

// The text of the properties dialog: the database's header, permissions and statistics.
std::string BuildDbPropertiesReport(const COpenAlloysDb& db);

std::string FormatByteCount(int64_t bytes);

} // namespace Kez
