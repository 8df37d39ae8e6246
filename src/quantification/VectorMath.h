#pragma once

#include <array>
#include <cstddef>
#include <span>

// Inner loops over long rows of numbers. Both rows have the same length.

// In four running sums, which the processor adds side by side.
inline double DotProduct(std::span<const double> a, std::span<const double> b) {
    std::array<double, 4> sums{};
    size_t i = 0;
    for (; i + 4 <= a.size(); i += 4)
        for (size_t lane = 0; lane < 4; ++lane)
            sums[lane] += a[i + lane] * b[i + lane];
    for (; i < a.size(); ++i)
        sums[0] += a[i] * b[i];
    return (sums[0] + sums[1]) + (sums[2] + sums[3]);
}

inline void AddScaled(std::span<double> target, double factor, std::span<const double> source) {
    for (size_t i = 0; i < target.size(); ++i)
        target[i] += factor * source[i];
}
