#pragma once

#include "common/Elements.h"
#include "spectrum/Spectrum.h"
#include "xraydata/XRayDataSet.h"

#include <cstdint>
#include <span>

// The spectrum that a sample (mass fractions) would give under the data set's conditions, without noise and background:
// `counts` of them over all channels, taken in 100 s on the default energy scale.
TSpectrum ModelSampleSpectrum(const TXRayDataSet& dataSet, std::span<const TElementValue> composition, double counts);

// Lays a smooth background of `share` of the spectrum's counts under it, then gives every channel its counting noise.
// The same seed gives the same spectrum.
void AddBackgroundAndNoise(TSpectrum& spectrum, double share, uint32_t seed);
