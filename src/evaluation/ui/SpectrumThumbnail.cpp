#include "evaluation/ui/SpectrumThumbnail.h"

#include <QPainter>

static constexpr int MARGIN = 5;        // above the highest and below the lowest value
static constexpr int MARKER_MARGIN = 2; // at both ends of a marker's line
// A single pixel would be lost where channels lie this far apart; their dots are larger.
static constexpr int WIDE_CHANNEL = 4;

CSpectrum::CSpectrum(CPeakPicture picture, const TDisplayColors& colors)
    : m_picture(std::move(picture)), m_colors(colors) {}

void CSpectrum::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(rect(), m_colors[EDisplayColor::Background]);
    const TChannelRange range = m_picture.Range();
    if (range.IsEmpty())
        return;
    const double fullScale = m_picture.FullScale();
    const int channels = range.to - range.from;
    const auto columnOf = [&](double channel) { return static_cast<int>((channel - range.from) * width() / channels); };
    const auto rowOf = [&](double value) {
        return height() - MARGIN - static_cast<int>((height() - 2 * MARGIN) * std::min(value / fullScale, 1.0));
    };

    painter.setPen(QPen(m_colors[EDisplayColor::Histogram], 0));
    for (int channel = range.from; channel < range.to; ++channel)
        if (const CPeakPicture::TChannel& values = m_picture.At(channel); values.bandTop != 0)
            painter.drawLine(columnOf(channel), rowOf(values.bandTop), columnOf(channel), rowOf(values.bandBottom));

    painter.setPen(QPen(m_colors[EDisplayColor::Pointer], 0, Qt::DotLine));
    for (const double marker : m_picture.Markers())
        if (marker > 0)
            painter.drawLine(columnOf(marker), MARKER_MARGIN, columnOf(marker), height() - MARKER_MARGIN);

    const int radius = width() >= WIDE_CHANNEL * channels ? 1 : 0;
    for (int channel = range.from; channel < range.to; ++channel)
        painter.fillRect(columnOf(channel) - radius, rowOf(m_picture.At(channel).count) - radius, 2 * radius + 1,
                         2 * radius + 1, m_colors[EDisplayColor::Spectrum]);
}
