#pragma once

#include <cstdint>

// Settings of corrections to a spectrum that processing, products and results share. Energies are in keV.

// What the detector adds to a spectrum: escape peaks and the pile-up of two photons.
struct TEscapeSumParams {
    double escapeFactor = 1;
    double escapeOffset = 0;
    double sumTime = 5e-7; // s
    double sumOffset = 0;
    bool operator==(const TEscapeSumParams&) const = default;
};

// How a reference spectrum is scaled before it is taken off as background. The numbers are stored by name.
enum class ESpectrumNormalization : int32_t {
    NotSet,
    NoReference,     // "0"
    Unscaled,        // "1"
    LiveTimeCurrent, // "LiveTime*Current": the ratio of live time x tube current
    Window,          // the ratio of the counts between two energies
};

struct TCustomBgNorm {
    ESpectrumNormalization kind = ESpectrumNormalization::NotSet;
    double minEnergy = 0;
    double maxEnergy = 0;
    bool operator==(const TCustomBgNorm&) const = default;
};
