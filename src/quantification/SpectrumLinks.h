#pragma once

#include "quantification/FpaRun.h"

// Brings the concentrations of two spectra of one sample to one scale, by the elements that show in both. False when
// one of them had to be left out.
bool LinkSpectrumScales(TFpaRun& run);

// Whether it has found how the concentrations of these two compare.
bool HaveCommonScale(const TFpaWork& a, const TFpaWork& b);
