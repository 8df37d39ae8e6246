#pragma once

#include <cstdint>
#include <span>

// The count rate between the last two readings of a growing spectrum, per second of live time.
class CCountRate {
  public:
    // The next reading is compared with this one, and the rate is 0 until then.
    void ResetCountRate(std::span<const uint32_t> counts, double liveTime);
    void UpdateCountRate(std::span<const uint32_t> counts, double liveTime);
    int32_t Rate() const { return m_rate; }

  private:
    double m_sum = 0;
    double m_liveTime = 0;
    int32_t m_rate = 0;
};
