#pragma once

#include "common/ElementIndex.h"

// The elements of which the tests make their alloys.
constexpr TElementIndex AL = TElementIndex::Of(13);
constexpr TElementIndex CR = TElementIndex::Of(24);
constexpr TElementIndex FE = TElementIndex::Of(26);
constexpr TElementIndex NI = TElementIndex::Of(28);
constexpr TElementIndex CU = TElementIndex::Of(29);
constexpr TElementIndex ZN = TElementIndex::Of(30);
