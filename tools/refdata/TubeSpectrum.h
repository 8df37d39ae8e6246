#pragma once

#include "refdata/Instrument.h"

#include <cstdint>
#include <span>
#include <vector>

// The spectrum of an X-ray tube behind its window and filter, in photons for each keV, steradian, second and mA, at
// every energy (keV) of a uniform grid. After H. Ebel, X-Ray Spectrometry 28 (1999) 255.
//
// Each characteristic line of the anode is spread over several steps of the grid: a rule with alternating weights, such
// as Simpson's, must give it the same area wherever it falls.
std::vector<double> TubeSpectrum(const TInstrument& instrument, const TTubeSetting& setting,
                                 std::span<const double> energies);

// The series of the anode, numbered as in Symbols.h, that the tube excites and the filter lets through: samples scatter
// them. One that the filter stops must not be listed, or the fit gives it the counts of the same element in the sample.
std::vector<int32_t> ScatteredAnodeSeries(const TInstrument& instrument, const TTubeSetting& setting);
