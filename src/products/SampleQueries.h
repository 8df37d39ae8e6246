#pragma once

#include "products/Product.h"

// Questions about all standard samples of a product.

// The tube voltages of samples, in kV: one that was not recorded, and how far two may differ that are the same.
constexpr double UNKNOWN_VOLTAGE = -1;
constexpr double VOLTAGE_TOLERANCE = 1e-6;

// Takes what still lies in the product's file into memory, where it stays. The error says why that is not possible.
TStatus LoadSpectra(const CProduct& product);

// Whether two samples belong to different ones of these classes: both spectra, the main one alone, no main spectrum.
bool SamplesDifferInSpectra(const CProduct& product);

// The scales of the first sample that has a spectrum of that condition.
std::optional<TSpectrumCalibration> GetFirstMainCalibration(const CProduct& product);
std::optional<TSpectrumCalibration> GetFirstLightCalibration(const CProduct& product);

// Whether its current method is.
bool IsProductCalibrated(const CProduct& product);
// Whether ClearAllMethodFits would take anything away.
bool HasFits(const CProduct& product);
