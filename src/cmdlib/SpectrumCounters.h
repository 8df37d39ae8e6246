#pragma once

#include <array>
#include <cstdint>
#include <vector>

enum class EResolution { Full, Half };

// The counts of a spectrum, read in chunks from the instrument's 24-bit counters. From the first reading near their
// limit on, a chunk's counters are followed past it.
class CSpectrumCounters {
  public:
    static constexpr int CHANNELS = 4096;
    static constexpr int CHUNK = 64;
    using TChunk = std::array<uint32_t, CHUNK>;

    void Clear() { *this = {}; }
    void Take(int chunk, const TChunk& raw);

    // Neighbouring channels added up to `channels` ones, 1 to CHANNELS; those outside lowCut to highCut - 1 are 0.
    // In half resolution the lower half of the counters covers the whole range, each standing for two channels.
    std::vector<uint32_t> Rebin(int channels, int lowCut, int highCut, EResolution resolution) const;

  private:
    std::array<uint32_t, CHANNELS> m_counts{};
    std::array<uint32_t, CHANNELS> m_raw{}; // as last read
    std::array<bool, CHANNELS / CHUNK> m_isFollowed{};
};
