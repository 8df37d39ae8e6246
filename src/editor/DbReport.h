#pragma once

#include "editor/OpenAlloysDb.h"

#include <string>

namespace Kez {

// What is to be known about a database, in lines.
std::string BuildDbPropertiesReport(const COpenAlloysDb& db);

std::string FormatByteCount(int64_t bytes);

} // namespace Kez
