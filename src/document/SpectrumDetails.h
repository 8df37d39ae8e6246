#pragma once

#include "results/UserFields.h"

#include <string>

class CWyvDoc;

// Texts that describe a document's measurement.

// Its serial number, with its description when there is one.
std::string FormatDeviceText(const CWyvDoc& document);
// Pulse-processor slot, task, atmosphere and temperatures, as far as they were recorded.
TUserFieldValues CollectFurtherProperties(const CWyvDoc& document);
