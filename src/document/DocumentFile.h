#pragma once

#include "document/CompareBlock.h"
#include "document/DocumentProperties.h"
#include "platform/Result.h"
#include "xraydata/ElementSelection.h"

#include <functional>

#include <optional>

// A spectrum file with all that a document keeps in it.
struct TDocumentFile {
    TSpectrum spectrum;
    int32_t back = 0;
    TElementList markedElements;
    TDocumentProperties properties;
    CPropertyStore store;
};

// None unless header, counts and marked elements are whole. What follows them is taken as far as it is undamaged, so
// that a measurement is not lost for the sake of its comparison. The path leads to the comparison's files.
std::optional<TDocumentFile> ReadDocumentFile(std::string_view image, const std::filesystem::path& path,
                                              TStoredComparison& comparison);

// Changes the properties in a spectrum file that no document holds, and leaves all else in it as it is. Where `edit`
// gives false nothing is written.
TStatus EditSpectrumFile(const std::filesystem::path& path, const std::function<bool(TDocumentProperties&)>& edit);

// Puts the properties into the file's store, and gives the image of the whole file.
std::string WriteDocumentFile(TDocumentFile& file, std::string_view compareBlock);
