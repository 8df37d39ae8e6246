#pragma once

#include <cstdint>
#include <vector>

// What the reference data assume about an instrument. Thicknesses are in µm, angles in degrees.

struct TFoil {
    int32_t element = 0;
    double thickness = 0;
};

struct TInstrument {
    int32_t anode = 74;
    double anodeTakeoff = 45; // of the beam from the anode's surface; the electrons hit it at a right angle
    TFoil tubeWindow{4, 75};
    double incidence = 45;
    double takeoff = 45;
    TFoil detectorWindow{4, 8};
    double crystalThickness = 450; // silicon
};

struct TTubeSetting {
    double voltage = 0; // kV
    std::vector<TFoil> filter;
};

// The two of the default instrument: all but the light elements, and these.
inline TTubeSetting UsualTubeSetting() {
    return {40, {{13, 800}}};
}
inline TTubeSetting LightTubeSetting() {
    return {10, {}};
}
