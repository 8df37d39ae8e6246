#pragma once

#include "platform/Settings.h"
#include "xraydata/ElementSelection.h"

// The program's element selection between two runs.
TElementSelection LoadElementSelection(const CSettings& settings);
TStatus SaveElementSelection(CSettings& settings, const TElementSelection& selection);
