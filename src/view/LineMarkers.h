#pragma once

#include "analysis/AnalysisDocument.h"
#include "platform/Database.h"
#include "spectrum/EnergyScale.h"
#include "xraydata/Symbols.h"

#include <span>
#include <string>
#include <vector>

// A family of lines of an element of the shown result, to be labelled in the plot.
struct TLineMarker {
    int32_t number = 0; // atomic
    ESeries series = SERIES_K;
    ELineFamily family = FAMILY_ALPHA;
    double energy = 0; // keV
    double height = 0; // counts above the background; 0: hidden by another line, or outside the spectrum
    double weight = 0; // the intensity of the element in the result
    int32_t analyticalSeries = SERIES_NONE; // by which the element was determined
    std::string labelHead;                  // "Fe K"
    std::string labelTail;                  // the family's Greek letter
};

// The fit of a result in counts, by channel. Outside the spectrum both curves are 0.
struct TResultCounts {
    TSpectrumCalibration calibration;
    std::vector<uint32_t> fit; // with the background
    std::vector<uint32_t> background;

    // The fraction of a channel is dropped.
    double FitAt(double channel) const;
    double BackgroundAt(double channel) const;
    double NetAtEnergy(double energy) const;
};

// For each element its K and L families that have a line in use, in the order of the elements. What the database lacks
// gets no marker.
std::vector<TLineMarker> BuildLineMarkers(const CDatabase& database, std::span<const TResultElementMarker> elements,
                                          const TResultCounts& counts);

// False when the probe lies within a peak width of the line and `extraCounts` above the background do not explain the
// fit there: the peak at the probe then belongs to the line.
bool IsPeakAbsent(const TResultCounts& counts, double lineEnergy, double probeEnergy, double extraCounts);
