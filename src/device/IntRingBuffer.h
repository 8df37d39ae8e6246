#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

// The last few of a series of counts or durations. Every result is 0 while there is none; means drop their fraction.
class CIntRingBuffer {
  public:
    explicit CIntRingBuffer(size_t capacity) : m_capacity(capacity) {}

    // In the place of the oldest value once the buffer is full.
    void Add(int32_t value);

    bool IsEmpty() const { return m_values.empty(); }
    int64_t Sum() const;
    int32_t Min() const;
    int32_t Max() const;
    int32_t Average() const;
    // Without the smallest and the largest value, when there are at least three.
    int32_t TrimmedMean() const;

  private:
    size_t m_capacity;
    std::vector<int32_t> m_values; // the oldest first
};
