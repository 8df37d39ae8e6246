#include "evaluation/PeakPicture.h"

#include "common/Numbers.h"

#include <algorithm>

static constexpr double EMPTY_FULL_SCALE = 20;

void CPeakPicture::SetCounts(std::span<const uint32_t> counts) {
    m_channels.assign(counts.size(), {});
    for (size_t channel = 0; channel < counts.size(); ++channel)
        m_channels[channel].count = counts[channel];
    m_range.to = std::min(m_range.to, static_cast<int>(counts.size()));
}

void CPeakPicture::SetRange(double from, double to, double margin) {
    if (from > to)
        std::swap(from, to);
    const double widening = (to - from) * margin;
    const int last = std::min(RoundToLong(to + widening), static_cast<int>(m_channels.size()) - 1);
    m_range = {std::max(RoundToLong(from - widening), 0), last + 1};
}

void CPeakPicture::AddToBand(int channel, double background, double height) {
    TChannel& values = m_channels[channel];
    values.bandTop = (values.bandTop != 0 ? values.bandTop : background) + height;
    values.bandBottom = background;
}

double CPeakPicture::FullScale() const {
    double highest = 0;
    for (int channel = m_range.from; channel < m_range.to; ++channel)
        highest = std::max({highest, m_channels[channel].count, m_channels[channel].bandTop});
    return highest > 1 ? highest : EMPTY_FULL_SCALE;
}
