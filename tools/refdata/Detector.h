#pragma once

#include "refdata/Instrument.h"

// A silicon detector behind its window; energies are in keV.

// The share of photons that give a pulse.
double DetectorEfficiency(const TInstrument& instrument, double energy);

// The share of pulses that lose a silicon K photon and land in the escape peak: from the front face only, at a right
// angle of incidence.
double EscapeShare(double energy);
