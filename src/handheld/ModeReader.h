#pragma once

#include "handheld/ModeList.h"
#include "handheld/ModeSettings.h"

struct THandheldModeImport {
    std::string name;
    std::string branch; // of the last pass
    TModeSettings settings;
    std::string notes; // what the desktop does not take over; each begins a new line
};

// Reads a mode whole, with its files, and checks it against the handheld's own profile. Nothing is left on this
// computer. The error is a text for the user.
TResult<THandheldModeImport> ReadHandheldMode(const CHandheldConnection& handheld,
                                              const TModeImportSelection& selection);

// An energy between the main lines of the light elements and those of the others, in keV.
TResult<double> ComputeSeparationEnergy(const TXRayDataSet& dataSet, const TElementList& main,
                                        const TElementList& light);
