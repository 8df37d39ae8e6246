#pragma once

#include "common/Elements.h"

#include <cstdint>
#include <string_view>
#include <vector>

enum EAtmosphereFlag : uint8_t { ATMOSPHERE_PRESSURE = 1, ATMOSPHERE_HUMIDITY = 2, ATMOSPHERE_TEMPERATURE = 4 };

// The conditions of the gas between tube, sample and detector. A value without its flag was not recorded. Spectrum
// records, product files and peers hold it byte for byte.
struct TAtmosphere {
    uint8_t flags = 0;
    double pressure = 0;    // Pa
    double humidity = 0;    // relative, 0 to 1
    double temperature = 0; // degrees Celsius
};
static_assert(sizeof(TAtmosphere) == 32);

constexpr TAtmosphere STANDARD_ATMOSPHERE{ATMOSPHERE_PRESSURE | ATMOSPHERE_HUMIDITY | ATMOSPHERE_TEMPERATURE, 101325,
                                          0.75, 20};

// Gives what was not recorded its standard value. True when a recorded value differs from the standard.
bool ApplyAtmosphereDefaults(TAtmosphere& atmosphere);
bool AtmosphereDiffersFromDefaults(const TAtmosphere& atmosphere);

struct THumidAir {
    double vapourPressure = 0; // Pa
    double waterFraction = 0;  // by mass
    double dryPressure = 0;    // Pa
    double dryFraction = 0;    // by mass
    double density = 0;        // kg/m3
};
// All three conditions must be there.
THumidAir ComputeHumidAir(const TAtmosphere& atmosphere);

struct TGas {
    std::vector<TElementValue> composition; // mass fractions
    double density = 0;                     // g/cm3
};
// "air" or "helium", known by the beginning of the name; any other name is a vacuum.
TGas GetAtmosphereComposition(std::string_view medium, const TAtmosphere& atmosphere);
// Under standard conditions.
double GetAtmosphereDensity(std::string_view medium);
