#pragma once

#include "refdata/Instrument.h"
#include "spectrum/EnergyScale.h"

// A silicon detector behind its window; energies are in keV.

// The share of photons that give a pulse.
double DetectorEfficiency(const TInstrument& instrument, double energy);

// The share of pulses that lose a silicon K photon and land in the escape peak: from the front face only, at a right
// angle of incidence.
double EscapeShare(double energy);

// The scales of spectra before anybody calibrates them, for both tube settings. Widths are those of a detector with
// 150 eV at 5.9 keV. They go with the root of the energy, and the parabolas follow it within 0.3 % where most lines
// lie, from 4.5 to 13 keV and from 1 to 9 keV.
constexpr TSpectrumCalibration USUAL_SCALES{DefaultSpectrumCalibration.energy, {0.1033, 0.008555, -9.28e-5}};
constexpr TSpectrumCalibration LIGHT_SCALES{DefaultSpectrumCalibration.energy, {0.09565, 0.01101, -2.756e-4}};
