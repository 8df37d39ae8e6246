#include "quantification/GasPath.h"

#include "quantification/Excitation.h"

#include <cmath>
#include <limits>

// The attenuation µ at which exp(-µ·excess) differs from 1 by the tolerance.
static double LeastAttenuation(double excess, double tolerance) {
    if (excess < 0)
        return -std::log1p(tolerance) / excess;
    return tolerance < 1 ? -std::log1p(-tolerance) / excess : std::numeric_limits<double>::infinity();
}

CGasPath::CGasPath(const TFpaPathAbsorber& absorber, double length, double tolerance)
    : m_composition(absorber.Composition), m_excess((absorber.Density - absorber.ReferenceDensity) * length),
      m_leastAttenuation(LeastAttenuation(m_excess, tolerance)),
      m_cutoff(m_composition.empty() || m_excess == 0 ? 0 : std::numeric_limits<double>::infinity()) {}

std::optional<double> CGasPath::PathTransmission(double energy, const TAbsorberCoefficients& attenuation) {
    if (energy > m_cutoff)
        return std::nullopt;
    const double coefficient = MatrixAttenuationAt(m_composition, attenuation);
    if (coefficient >= m_leastAttenuation)
        return std::exp(-coefficient * m_excess);
    m_cutoff = energy;
    return std::nullopt;
}
