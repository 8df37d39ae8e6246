#pragma once

#include "products/Product.h"

// Questions about all standard samples of a product.

// Whether two samples belong to different ones of these classes: both spectra, the main one alone, no main spectrum.
bool SamplesDifferInSpectra(const CProduct& product);

// The scales of the first sample that has a spectrum of that condition.
std::optional<TSpectrumCalibration> GetFirstMainCalibration(const CProduct& product);
std::optional<TSpectrumCalibration> GetFirstLightCalibration(const CProduct& product);

// Whether its current method is.
bool IsProductCalibrated(const CProduct& product);
// Whether ClearAllMethodFits would take anything away.
bool HasFits(const CProduct& product);
