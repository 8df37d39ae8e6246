#include "cmdlib/SpectrumCounters.h"

#include <algorithm>
#include <numeric>

constexpr uint32_t COUNTER_MASK = 0xFFFFFF;
constexpr uint32_t FOLLOW_ABOVE = 0xE00000;

void CSpectrumCounters::Take(int chunk, const TChunk& raw) {
    uint32_t* const counts = m_counts.data() + chunk * CHUNK;
    uint32_t* const previous = m_raw.data() + chunk * CHUNK;
    for (int i = 0; i < CHUNK; ++i)
        counts[i] = m_isFollowed[chunk] ? counts[i] + ((raw[i] - previous[i]) & COUNTER_MASK) : raw[i];
    std::copy(raw.begin(), raw.end(), previous);
    m_isFollowed[chunk] |= *std::max_element(raw.begin(), raw.end()) > FOLLOW_ABOVE;
}

std::vector<uint32_t> CSpectrumCounters::Rebin(int channels, int lowCut, int highCut, EResolution resolution) const {
    std::array<uint32_t, CHANNELS> counts = m_counts;
    if (resolution == EResolution::Half) {
        for (int i = 0; i < CHANNELS; ++i)
            counts[i] = m_counts[i / 2] / 2 + (i & m_counts[i / 2] & 1);
    }
    const int width = CHANNELS / channels;
    std::vector<uint32_t> result(channels);
    for (int i = std::max(lowCut, 0); i < std::min(highCut, channels); ++i)
        result[i] = std::accumulate(counts.begin() + i * width, counts.begin() + (i + 1) * width, 0u);
    return result;
}
