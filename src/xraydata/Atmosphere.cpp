#include "xraydata/Atmosphere.h"

#include "platform/Text.h"

#include <algorithm>
#include <cmath>

static constexpr double KELVIN_OFFSET = 273.15;
static constexpr double GAS_CONSTANT = 8.31447; // J/(mol K)
// Molar masses, kg/mol
static constexpr double DRY_AIR_MASS = 0.0289645;
static constexpr double WATER_MASS = 0.018016;
static constexpr double HELIUM_MASS = 0.004003;

static constexpr struct {
    uint8_t flag;
    double TAtmosphere::*value;
} CONDITIONS[] = {{ATMOSPHERE_PRESSURE, &TAtmosphere::pressure},
                  {ATMOSPHERE_HUMIDITY, &TAtmosphere::humidity},
                  {ATMOSPHERE_TEMPERATURE, &TAtmosphere::temperature}};

bool ApplyAtmosphereDefaults(TAtmosphere& atmosphere) {
    const bool differs = AtmosphereDiffersFromDefaults(atmosphere);
    for (const auto& [flag, value] : CONDITIONS)
        if (!(atmosphere.flags & flag))
            atmosphere.*value = STANDARD_ATMOSPHERE.*value;
    atmosphere.flags |= STANDARD_ATMOSPHERE.flags;
    return differs;
}

bool AtmosphereDiffersFromDefaults(const TAtmosphere& atmosphere) {
    for (const auto& [flag, value] : CONDITIONS)
        if ((atmosphere.flags & flag) && atmosphere.*value != STANDARD_ATMOSPHERE.*value)
            return true;
    return false;
}

THumidAir ComputeHumidAir(const TAtmosphere& atmosphere) {
    const double t = atmosphere.temperature;
    const double saturation = 610.78 * std::pow(10, 7.5 * t / (t + 237.3)); // Magnus
    THumidAir air;
    air.vapourPressure = std::min(atmosphere.humidity * saturation, atmosphere.pressure);
    air.dryPressure = atmosphere.pressure - air.vapourPressure;
    const double dry = air.dryPressure * DRY_AIR_MASS;
    const double water = air.vapourPressure * WATER_MASS;
    air.density = (dry + water) / (GAS_CONSTANT * (t + KELVIN_OFFSET));
    if (dry + water > 0) {
        air.waterFraction = water / (dry + water);
        air.dryFraction = dry / (dry + water);
    }
    return air;
}

static TGas GetAir(const TAtmosphere& atmosphere) {
    const THumidAir air = ComputeHumidAir(atmosphere);
    TGas gas{{{7, 0.755 * air.dryFraction},
              {8, 0.2315 * air.dryFraction + 0.8881 * air.waterFraction},
              {18, 0.0129 * air.dryFraction}},
             air.density / 1000};
    if (air.waterFraction != 0)
        gas.composition.push_back({1, 0.1119 * air.waterFraction});
    return gas;
}

static TGas GetHelium(const TAtmosphere& atmosphere) {
    const double density =
        atmosphere.pressure * HELIUM_MASS / (GAS_CONSTANT * (atmosphere.temperature + KELVIN_OFFSET));
    return {{{2, 1.0}}, density / 1000};
}

TGas GetAtmosphereComposition(std::string_view medium, const TAtmosphere& atmosphere) {
    TAtmosphere complete = atmosphere;
    ApplyAtmosphereDefaults(complete);
    if (EqualNoCase(medium.substr(0, 3), "air"))
        return GetAir(complete);
    if (EqualNoCase(medium.substr(0, 6), "helium"))
        return GetHelium(complete);
    return {};
}

double GetAtmosphereDensity(std::string_view medium) {
    return GetAtmosphereComposition(medium, {}).density;
}
