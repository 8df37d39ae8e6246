#pragma once

#include "spectrum/EnergyScale.h"

class CWyvDoc;

// A calibration that the user has accepted, and what is to become of it.
struct TAcceptedScale {
    TSpectrumCalibration calibration;
    bool keepWidth = false;     // the document keeps its own width calibration
    bool storeInProduct = true; // for new spectra
};
// Hides a shown result, which rests on the former scale.
void ApplyEnergyScale(CWyvDoc& document, const TAcceptedScale& accepted);

// Accuracy control. The document is taken as today's spectrum of the active product's reference sample, and the current
// method gets the factors that bring its intensities back to those of the calibration. After any failure, which the
// user is told, the method has its former factors.
bool CanAdjustACCoefficients(const CWyvDoc& document);
bool AdjustACCoefficients(CWyvDoc& document);
