#pragma once

#include "refdata/Instrument.h"

#include <cstdint>
#include <span>

// Constants of the elements as the library libxrl has them; 0 for what it does not know. Energies are in keV,
// coefficients in cm²/g.

double AtomicWeightOf(int32_t element); // g/mol
double DensityOf(int32_t element);      // g/cm³
double Attenuation(int32_t element, double energy);
double Photoabsorption(int32_t element, double energy);
double EdgeEnergyOf(int32_t element, int32_t edge);
double FluorescenceYieldOf(int32_t element, int32_t edge);
double JumpRatioOf(int32_t element, int32_t edge);
// The jump ratio that gives the edge's true share of the absorption at an energy above it. That share changes with the
// energy; JumpRatioOf holds at the edge itself.
double JumpRatioAt(int32_t element, int32_t edge, double energy);

// What a thick sample of one element scatters towards the detector, in the measure of fluorescence: as if it left in
// all directions alike. Angles are those of the beam and of the detector above the sample's surface, in degrees.
double ScatteredShare(int32_t element, double energy, double incidence, double takeoff);

// The share of a beam that gets through.
double Transmission(const TFoil& layer, double energy);
double Transmission(std::span<const TFoil> layers, double energy);

// One emission line: its energy, and its share of what fills the vacancy.
struct TEmission {
    int32_t line;
    int32_t edge;
    double energy;
    double share;
};

// The lines of an element that have a name in the tables of Symbols.h. Lines that no spectrometer can tell apart have
// the same energy.
std::vector<TEmission> EmissionsOf(int32_t element);

// Vacancies that move from one L subshell to another before they are filled, over all ways.
double CosterKronigOf(int32_t element, int32_t from, int32_t to);
