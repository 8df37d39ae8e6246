#pragma once

#include "common/Elements.h"
#include "platform/Settings.h"
#include "results/Concentrations.h"
#include "xraydata/ElementSelection.h"

#include <vector>

// Lists in which users give each of some elements one or two numbers.
using TElementValuePairs = std::vector<TElementValuePair>;

TElementList ElementsOfList(const TElementValuePairs& list);
// These elements in their order, each with its values from the list, or with 0.
TElementValuePairs ListForElements(const TElementList& elements, const TElementValuePairs& list);

// The elements that the user adds to reports, with a fixed concentration and its uncertainty. Stored values that are
// not of this form are passed over. A list without a unit counts as per cent.
TElementValueList LoadExtraElements(const CSettings& settings);
TStatus SaveExtraElements(CSettings& settings, const TElementValueList& list);
