#pragma once

#include "quantification/FpaRun.h"

// Models what the detector adds to the lines found so far: escape peaks, pile-up of two photons, and the escape of the
// measured region.
void UpdateArtefacts(const TFpaRun& run, TFpaWork& work);
