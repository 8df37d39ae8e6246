#pragma once

#include "products/ProductSettings.h"

#include <cstdint>

// By which versions of the program a product was made and last saved. A version is one number: 0x40900 is 4.9.0, 0 is
// not known.

// From this version on a product stores under which conditions it measures.
constexpr int32_t FIRST_WITH_CONDITIONS = 0x20606;

enum class EProductVersion { Created, Modified };
int32_t GetProductVersion(const CProductSettings& settings, EProductVersion which);
void SetProductVersion(CProductSettings& settings, EProductVersion which, int32_t version);

// Which version had saved the product before this program read it. It stays until the next reading.
int32_t GetPrevFlatVerModified(const CProductSettings& settings);
void SetPrevFlatVerModified(CProductSettings& settings, int32_t version);

int32_t ProgramFlatVersion();
