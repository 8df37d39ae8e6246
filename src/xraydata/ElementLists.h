#pragma once

#include "common/Elements.h"
#include "platform/Result.h"
#include "xraydata/XRayDataSet.h"

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Short lists with one entry for each element, in small text files and settings: element parameters ("Fe=K, 1.05", the
// series and coefficient to use in a quantification) and element values ("Pb: 12.5").

using TElementParameters = std::vector<TXRayElement>;
using TElementValueEntries = std::vector<TElementValue>;

// Replaces the entry of the same element in its place, or appends.
void SetElementEntry(TElementParameters& list, const TXRayElement& entry);
void SetElementValueEntry(TElementValueEntries& list, const TElementValue& entry);
// Null when there is none.
const TXRayElement* FindElementEntry(const TElementParameters& list, int32_t number);
const TElementValue* FindElementValue(const TElementValueEntries& list, int32_t number);

std::optional<TXRayElement> ParseElementParameterLine(std::string_view line);
std::optional<TElementValue> ParseElementValue(std::string_view line);

// The readers merge into the list. They end at the first bad line; what stood before it has been taken.
struct TListStatus {
    int badLine = 0; // from 1; -1: the file could not be opened
    explicit operator bool() const { return badLine == 0; }
};
TListStatus ReadElementParameters(TElementParameters& list, const std::filesystem::path& path);
TListStatus ReadElementValues(TElementValueEntries& list, const std::filesystem::path& path);
TListStatus ParseElementValuesText(TElementValueEntries& list, std::string_view text);

std::string FormatElementValues(const TElementValueEntries& list);
TStatus WriteElementParameters(const TElementParameters& list, const std::filesystem::path& path);
TStatus WriteElementValues(const TElementValueEntries& list, const std::filesystem::path& path);

// Elements that the data set lacks are left out.
void ApplyElementParameters(const TElementParameters& list, TXRayDataSet& dataSet);
