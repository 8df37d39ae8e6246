#pragma once

#include "quantification/FpaJob.h"

#include <optional>

// How much of a beam gets through the gas of one path, against the gas under which the sensitivities were established.
// Once it is found transparent at an energy, it counts as transparent at all higher ones.
class CGasPath {
  public:
    // `length` in cm; a loss below `tolerance` counts as none.
    CGasPath(const TFpaPathAbsorber& absorber, double length, double tolerance);

    // None where the gas is transparent.
    std::optional<double> PathTransmission(double energy, const TAbsorberCoefficients& attenuation);

  private:
    const std::vector<TElementValue>& m_composition;
    double m_excess;           // areal density above the reference, g/cm²
    double m_leastAttenuation; // cm²/g that make a difference
    double m_cutoff;           // keV
};
