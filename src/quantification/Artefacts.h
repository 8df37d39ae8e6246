#pragma once

#include "quantification/FpaRun.h"

// An escape peak lies below its line by the energy of a silicon K photon, keV.
constexpr double ESCAPE_ENERGY = 1.74;

// Models what the detector adds to the lines found so far: escape peaks, pile-up of two photons, and the escape of the
// measured region.
void UpdateArtefacts(const TFpaRun& run, TFpaWork& work);
