#pragma once

#include "document/WyvDoc.h"

// What the legend's commands do to a document once the user has chosen.

// Of several files the first is added after the others. Those that are listed already or of the other kind are skipped;
// the user is told of those that are missing or cannot be read.
void AddCompareFiles(CWyvDoc& document, std::span<const std::filesystem::path> paths);

// Asks first when combinations use the entry.
void RemoveCompareEntry(CWyvDoc& document, EEntryId id);

// Writes the entry as a spectrum with the document's conditions, in counts of the document's own spectrum, whatever the
// plot is scaled by. The user is told of a failure.
bool SaveCombination(const CWyvDoc& document, const TCompareSpectrum& entry, const std::filesystem::path& path);
