#pragma once

#include "document/CompareSpectrum.h"

// The user's settings that new documents start from.

int ReadDefaultChannelCount(const CSettings& settings);
EDrawMode ReadDefaultDrawMode(const CSettings& settings);
bool ReadSubtractBackground(const CSettings& settings);
bool ReadComparisonDisplay(const CSettings& settings);
// Whether new documents take the marked elements of the active product, rather than the program's selection.
bool ReadElementsFromProduct(const CSettings& settings);
TStatus WriteElementsFromProduct(CSettings& settings, bool fromProduct);

// These two write only while the user wants switches to be remembered. A failure loses no more than a default.
void RememberDefaultDrawMode(CSettings& settings, EDrawMode mode);
void RememberComparisonDisplay(CSettings& settings, bool on);

// Where the user last saved a spectrum.
std::filesystem::path ReadSaveFolder(const CSettings& settings);
void RememberSaveFolder(CSettings& settings, const std::filesystem::path& folder);
