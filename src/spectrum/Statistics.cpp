#include "spectrum/Statistics.h"

#include <algorithm>
#include <array>

static constexpr double TABLE_BOUND = 4.3;
static constexpr int TABLE_STEPS = 160;
static constexpr double STEPS_PER_UNIT = 37.20930233;

static const std::array<double, TABLE_STEPS + 1> DENSITIES = [] {
    std::array<double, TABLE_STEPS + 1> densities;
    for (int i = 0; i <= TABLE_STEPS; ++i)
        densities[i] = std::round(ExactNormalDensity(i * TABLE_BOUND / TABLE_STEPS) * 1e8) / 1e8;
    return densities;
}();

double NormalDensity(double x) {
    if (!(std::abs(x) < TABLE_BOUND))
        return 0;
    const double position = std::abs(x) * STEPS_PER_UNIT;
    // The steps are rounded up: just below the bound the position is a little above the last one.
    const int index = std::min(static_cast<int>(position), TABLE_STEPS - 1);
    return DENSITIES[index] + (DENSITIES[index + 1] - DENSITIES[index]) * (position - index);
}
