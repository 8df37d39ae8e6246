#pragma once

#include "profile/DefaultInstrument.h"

#include <cstdint>
#include <vector>

// What the reference data assume about an instrument. Thicknesses are in µm, angles in degrees.

struct TFoil {
    int32_t element = 0;
    double thickness = 0;
};

// The default instrument; its profile tells nothing about windows and crystal.
struct TInstrument {
    int32_t anode = MakeDefaultInstrument().tub.anodAt;
    double anodeTakeoff = 45; // of the beam from the anode's surface; the electrons hit it at a right angle
    TFoil tubeWindow{4, 125};
    double incidence = MakeDefaultInstrument().geo.in;
    double takeoff = MakeDefaultInstrument().geo.out;
    TFoil detectorWindow{4, 25};
    double crystalThickness = 500; // silicon
};

struct TTubeSetting {
    double voltage = 0; // kV
    std::vector<TFoil> filter;
};

// The two of the default instrument: all but the light elements, and these.
TTubeSetting UsualTubeSetting();
TTubeSetting LightTubeSetting();
