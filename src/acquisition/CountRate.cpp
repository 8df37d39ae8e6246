#include "acquisition/CountRate.h"

#include "common/Numbers.h"
#include "spectrum/SpectrumOperations.h"

#include <cmath>

void CCountRate::ResetCountRate(std::span<const uint32_t> counts, double liveTime) {
    m_sum = static_cast<double>(SumCounts(counts));
    m_liveTime = liveTime;
    m_rate = 0;
}

void CCountRate::UpdateCountRate(std::span<const uint32_t> counts, double liveTime) {
    static constexpr double SAME_TIME = 1e-8; // s
    const double sum = static_cast<double>(SumCounts(counts));
    if (std::abs(liveTime - m_liveTime) > SAME_TIME)
        m_rate = BoundedIndex((sum - m_sum) / (liveTime - m_liveTime), INT32_MAX);
    m_sum = sum;
    m_liveTime = liveTime;
}
