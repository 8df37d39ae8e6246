#pragma once

#include "platform/Settings.h"
#include "xraydata/ElementSelection.h"

// What the user has marked, between two runs of the program.
TElementList LoadUserMarks(const CSettings& settings);
TStatus SaveUserMarks(CSettings& settings, const TElementList& elements);
