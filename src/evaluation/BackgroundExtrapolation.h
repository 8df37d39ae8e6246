#pragma once

#include "spectrum/Spectrum.h"

#include <optional>

class CWyvDoc;

// The background ends at the tube's voltage. Where a straight line along its falling flank reaches zero therefore tells
// which voltage the tube really has.
struct TBackgroundExtrapolation {
    TSpectrum background;
    TSpectrum basis;        // the flank that the line is fitted to, continued level on both sides
    TSpectrum slope;        // the line
    double zeroChannel = 0; // within the spectrum; 0 for a level flank
};

// None for a spectrum without counts.
std::optional<TBackgroundExtrapolation> ExtrapolateBackground(const TSpectrum& spectrum);

// Adds the three curves to the document's comparison and gives back the zero channel. None when it has added nothing.
std::optional<int> ShowBackgroundExtrapolation(CWyvDoc& document);
