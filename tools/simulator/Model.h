#pragma once

#include "Profile.h"

#include <span>
#include <string>

namespace simulator {

// The kinds of instrument there are to simulate.
struct TModel {
    const char* name;
    const char* text;              // shown in the list of options
    const char* identification;    // at most 24 characters; the programs read the generation behind "ADC"
    int firmware;                  // also the version of the pulse-processor settings
    bool isFirstGeneration;        // knows the oldest commands only, and one short settings block
    bool hasLidBit;                // an open lid has a status bit of its own
    bool hasChanger;               // with spinner, shutter and a choice of collimators
    bool hasCamera = false;        // and filters that share one changer with the collimators
    const char* product = nullptr; // the model in its profile, where the programs must know it by that name
};

std::span<const TModel> Models();

// What such an instrument says about itself: the programs' default instrument, with this one's equipment.
CProfile MakeProfile(const TModel& model);

// Pulse-processor settings as they leave the factory.
std::string MakeSettings(const TModel& model);
// Whether such settings ask for 2,048 channels.
bool IsHalfRange(const TModel& model, std::string_view settings);

} // namespace simulator
