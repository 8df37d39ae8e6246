#pragma once

#include "platform/Result.h"
#include "xraydata/ElementSelection.h"

#include <filesystem>

// A set of elements in a file "*.sel": their number, then each one's atomic number - 1, all as 32-bit integers.

// The atomic numbers in ascending order. A file that is cut short or names something else is refused as a whole.
TResult<TElementList> LoadElementSelection(const std::filesystem::path& path);
TStatus SaveElementSelection(const std::filesystem::path& path, const TElementList& elements);

// Those of the list that the periodic table has, ascending, each once.
TElementList TableElementsOf(TElementList elements);
