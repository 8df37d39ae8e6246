#pragma once

#include "platform/Result.h"
#include "products/SettingRecords.h"

#include <filesystem>

// Editing and exchanging a table of acid-etch corrections.

// Without what stands behind the ends of the lists: a metal without element, a range without name.
TAcidEtchCorrections DefinedCorrections(TAcidEtchCorrections table);

// The name as a range can keep it: 11 bytes of the user's code page.
std::string FitRangeName(std::string_view name);
// The smallest number from 1 that is not yet the name of a range.
std::string NameNewRange(const TAcidEtchMetal& metal);

// A table for the first ACID_ETCH_METALS of the elements. Those that the former table has keep their ranges.
TAcidEtchCorrections CorrectionsForElements(const TElementList& elements, const TAcidEtchCorrections& former);

// The file has lines like "Special.AuEtchCorrection.Std.From.Min=0.5" in UTF-16. Errors are whole messages.
TStatus SaveAcidEtchFile(const std::filesystem::path& path, const TAcidEtchCorrections& table);

struct TAcidEtchImport {
    TAcidEtchCorrections table; // metals by atomic number, ranges by name
    bool hasMoreMetals = false; // than the table can hold
};
// Other lines are passed over, but a text that has nothing else is refused, and so is a value that cannot be read.
TResult<TAcidEtchImport> LoadAcidEtchFile(const std::filesystem::path& path);
