#include "device/IntRingBuffer.h"

#include <algorithm>
#include <numeric>

void CIntRingBuffer::Add(int32_t value) {
    m_values.push_back(value);
    if (m_values.size() > m_capacity)
        m_values.erase(m_values.begin());
}

int64_t CIntRingBuffer::Sum() const {
    return std::accumulate(m_values.begin(), m_values.end(), int64_t{0});
}

int32_t CIntRingBuffer::Min() const {
    return IsEmpty() ? 0 : std::ranges::min(m_values);
}

int32_t CIntRingBuffer::Max() const {
    return IsEmpty() ? 0 : std::ranges::max(m_values);
}

int32_t CIntRingBuffer::Average() const {
    return IsEmpty() ? 0 : static_cast<int32_t>(Sum() / std::ssize(m_values));
}

int32_t CIntRingBuffer::TrimmedMean() const {
    const int64_t inner = std::ssize(m_values) - 2;
    return inner > 0 ? static_cast<int32_t>((Sum() - Min() - Max()) / inner) : Average();
}
