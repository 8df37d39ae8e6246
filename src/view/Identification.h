#pragma once

#include "platform/Database.h"
#include "services/ViewSettings.h"
#include "spectrum/EnergyScale.h"
#include "xraydata/Symbols.h"

#include <optional>
#include <string>
#include <vector>

struct TIdentifiedLine {
    std::string name; // "KA1"
    double channel = 0;
    double relIntensity = 1; // against the main line
    bool operator==(const TIdentifiedLine&) const = default;
};

struct TIdentifiedElement {
    int32_t number = 0;
    std::string text;
    std::vector<TIdentifiedLine> lines; // the main line first
    bool operator==(const TIdentifiedElement&) const = default;
};

// The element whose main line of the series lies within half a peak width of the channel, with its strong lines of that
// series. Of several it is the first in the database.
std::optional<TIdentifiedElement> IdentifyElementAtCursor(const CDatabase& database, int channel,
                                                          const TSpectrumCalibration& calibration, ESeries series,
                                                          EElementRepresentation representation);
