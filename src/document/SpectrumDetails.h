#pragma once

#include "document/DocumentProperties.h"

// Texts that describe a document's measurement.

// The instrument's serial number, with its description when there is one.
std::string FormatDeviceText(const TDocumentProperties& properties);
// Pulse-processor slot, task, atmosphere and temperatures, as far as they were recorded. The store is the document's.
TUserFieldValues CollectFurtherProperties(const CPropertyStore& store, const TSpectrum& spectrum);
