#pragma once

#include <array>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace simulator {

constexpr int CHANNELS = 4096;
constexpr double KEV_PER_CHANNEL = 0.00959095;
constexpr double KEV_AT_CHANNEL_0 = -0.01287;

// Atomic numbers with mass fractions that add up to 1.
using TComposition = std::vector<std::pair<int, double>>;

// From the name of a sample ("steel") or pairs like "Fe 68 Cr 18 Ni 14"; empty when it is neither.
TComposition ParseSample(std::string_view text);
// The names there are, in one line.
std::string SampleNames();

struct TLayer {
    int element = 0;
    double thickness = 0; // µm

    bool operator==(const TLayer&) const = default;
};

struct TExcitation {
    int anode = 74;
    double voltage = 0; // kV
    std::vector<TLayer> filter;
    double incidence = 45; // degrees, of the beam on the sample
    double takeOff = 45;   // degrees, from the sample to the detector

    bool operator==(const TExcitation&) const = default;
};

// What the detector registers in a second, by channel, for each µA of tube current and mm² of beam.
std::array<double, CHANNELS> ModelSpectrum(const TExcitation& excitation, const TComposition& sample);

} // namespace simulator
