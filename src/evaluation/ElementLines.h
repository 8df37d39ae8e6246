#pragma once

#include "evaluation/PeakPicture.h"
#include "evaluation/PeakSearch.h"
#include "platform/Database.h"
#include "xraydata/ElementSelection.h"

#include <optional>
#include <span>

// The energy and width scales of a spectrum from the K alpha lines of elements that it is known to show. Energies are
// in keV.

// From antimony to europium the two K alpha lines are neither one peak nor two.
bool AreSelectedElementsUsable(const TElementList& elements);

struct TScaleLine {
    int32_t atomicNumber = 0;
    double energy = 0;    // of the peak
    double splitting = 0; // between the two lines that make the peak; 0 where it is K alpha 1 alone
};
TResult<std::vector<TScaleLine>> ReadScaleLines(const CDatabase& database, const TElementList& elements);

struct TLineScale {
    TSpectrumCalibration calibration;
    CPeakPicture picture;
};

// Gives each line the peak at which all of them agree best on the gain, and fits the scales by least squares: straight
// for two lines, parabolas for more. Up to nine assignments are tried until one gives a plausible calibration.
std::optional<TLineScale> CalibrateFromElementLines(const TSpectrum& spectrum, const TPeakSearch& search,
                                                    std::span<const TScaleLine> lines);
