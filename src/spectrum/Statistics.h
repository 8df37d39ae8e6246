#pragma once

#include <cmath>
#include <cstdint>

// Small numeric functions of the analysis.

constexpr double SafeDivide(double dividend, double divisor) {
    return divisor != 0 ? dividend / divisor : 0;
}

// Of a net intensity: a term that grows with it, and the uncertainty of what lies below it.
inline double IntensityUncertainty(double intensity, double factor, double background) {
    return intensity > 0 ? std::sqrt(background * background + intensity * factor * factor) : background;
}

// Of so many background counts, taken with twice their variance.
inline double BackgroundUncertainty(double counts, double factor) {
    return counts > 0 ? factor * std::sqrt(2 * counts) : 0;
}

// A computed number of counts as a whole one, from 0 to 2^30.
inline uint32_t RoundCount(double counts) {
    if (!(counts > 0))
        return 0;
    return counts > 1073741824.0 ? 1073741824u : static_cast<uint32_t>(std::floor(counts + 0.5));
}

// The standard normal density, exactly.
inline double ExactNormalDensity(double x) {
    return std::exp(-x * x / 2) * 0.3989422804014327;
}
// From a table of 8 decimals; 0 from 4.3 on. Peak fits and smoothing of counts are defined by it.
double NormalDensity(double x);
