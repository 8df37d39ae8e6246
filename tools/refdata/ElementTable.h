#pragma once

#include "platform/Result.h"
#include "xraydata/WyvDatabase.h"

#include <string_view>
#include <vector>

// The elements as the reference database lists them, from the table data/elements.csv; densities are the library's.
// What the table leaves out is not known.
TResult<std::vector<TChemicalProperties>> ReadElementTable(std::string_view table);
