#pragma once

#include "editor/AlloyListData.h"

namespace Kez {

// Writes the rows, as the list shows them, into a file for spreadsheets. After a failure the old file is as it was.
TStatus ExportAlloys(const CAlloyListData& alloys, const std::filesystem::path& file);

} // namespace Kez
