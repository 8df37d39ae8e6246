#pragma once

#include "refdata/Instrument.h"
#include "xraydata/XRayDataSet.h"

// The X-ray data set of one setting, complete and sorted. Elements run from 1 to 92; concentration coefficients are
// 1: the set is consistent in itself and needs no standards. Line intensities are those of the shares alone
// ("P/PL"). Energies are rounded to single precision first, as files hold them, and all else is computed from those.
TXRayDataSet MakeXRayDataSet(const TInstrument& instrument, const TTubeSetting& setting);
