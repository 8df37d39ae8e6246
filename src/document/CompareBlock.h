#pragma once

#include "common/ByteStream.h"
#include "document/Comparison.h"

// The block of a spectrum file that lists the comparison spectra. It holds their paths, not their counts.

struct TStoredComparison {
    TComparePalette palette;
    std::vector<TCompareSpectrum> entries;
    EEntryId current = EEntryId::None;
    bool isTooLarge = false;     // then it has no entries
    std::string_view bytes = {}; // the whole block in the image of its file; empty when it is damaged
};

// Reads the spectra too. One that is not at its stored path is looked for beside the document; when it cannot be read,
// its entry is marked Missing, and keeps the path. The first entry is the document itself and is not read. A damaged
// block fails the reader and gives no entries.
TStoredComparison ReadCompareBlock(CByteReader& reader, const std::filesystem::path& document);

// The first entry is written with the name and the path of `document`.
void WriteCompareBlock(CByteWriter& writer, const CComparison& comparison, const std::filesystem::path& document);
void WriteEmptyCompareBlock(CByteWriter& writer, const TComparePalette& palette);
