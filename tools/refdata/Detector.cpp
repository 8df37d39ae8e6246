#include "refdata/Detector.h"

#include "refdata/Physics.h"
#include "xraydata/Symbols.h"

#include <xraylib/xraylib.h>

#include <cmath>

constexpr int32_t SILICON = 14;

double DetectorEfficiency(const TInstrument& instrument, double energy) {
    const double arealDensity = DensityOf(SILICON) * instrument.crystalThickness * 1e-4;
    return Transmission(instrument.detectorWindow, energy) *
           -std::expm1(-Photoabsorption(SILICON, energy) * arealDensity);
}

double EscapeShare(double energy) {
    if (energy <= EdgeEnergyOf(SILICON, EDGE_K))
        return 0;
    const double jump = JumpRatioOf(SILICON, EDGE_K);
    const double outward = Attenuation(SILICON, LineEnergy(SILICON, KL3_LINE, nullptr));
    const double inward = Attenuation(SILICON, energy);
    return 0.5 * FluorescenceYieldOf(SILICON, EDGE_K) * (jump - 1) / jump *
           (1 - outward / inward * std::log(1 + inward / outward));
}
