#pragma once

#include "acquisition/AcquisitionSettings.h"

// What the instrument's counts were measured with. It is remembered with the instrument, because that keeps its counts
// when the program ends.
struct TCountsOrigin {
    bool isLight = false;
    TXrayConditions conditions{-1, -1, -1, -1}; // -1 is not known
    std::string sampleName;
};

// In the instrument's own section. Nothing but a later reading depends on it, so a failure is not told.
void SaveCountsOrigin(CSettings instrument, const TSpectrum& spectrum, const std::string& sampleName);
TCountsOrigin LoadCountsOrigin(const CSettings& instrument);
