#include "view/ui/WyvView.h"

#include "common/Numbers.h"
#include "document/WyvDoc.h"

#include <QPaintEvent>
#include <QPainter>

// In pixels.
static constexpr int TICK_LENGTH = 5;
static constexpr QPoint NUMBER_DISTANCE(7, 5);
static constexpr int SHORT_CURSOR = 10; // while lines are identified, so that it is not taken for one of them

static constexpr int MOST_STRIPS = 16; // that are painted one by one
static constexpr int BAND_OPACITY = 40;

// A third of the way to white. On a dark desktop that would leave the numbers hard to read.
static QColor AxisBandColor(const QColor& face) {
    const auto lighten = [](int part) { return static_cast<int>(255 - 2.0 * (255 - part) / 3); };
    return face.lightness() < 128 ? face : QColor(lighten(face.red()), lighten(face.green()), lighten(face.blue()));
}

void CWyvView::paintEvent(QPaintEvent* event) {
    QPainter painter(viewport());
    const QRegion& region = event->region();
    for (const QRect& area : region.rectCount() <= MOST_STRIPS ? region : QRegion(event->rect())) {
        painter.setClipRect(area);
        Paint(painter, area);
    }
    if (std::exchange(m_hasNewContent, false)) // a message must not open in the middle of painting
        QMetaObject::invokeMethod(&m_document, &CWyvDoc::WarnUnscalableItems, Qt::QueuedConnection);
}

TPlotLook CWyvView::Look() const {
    const QColor text = m_colors[EDisplayColor::Text];
    const bool withBoxes = m_plot.settings.showLabelBoxes;
    return {
        .tickLength = TICK_LENGTH,
        .numberDistance = NUMBER_DISTANCE,
        .axisY = m_layout.geometry.box.bottom() + 1,
        .axis = palette().color(QPalette::ButtonText),
        .grid = m_colors[EDisplayColor::Grid],
        .result = m_colors[EDisplayColor::Histogram],
        .labelText = withBoxes ? QColor(~text.rgb()) : text,
        .labelGround = withBoxes ? text : m_colors[EDisplayColor::Background],
        .hasLabelBoxes = withBoxes,
    };
}

void CWyvView::Paint(QPainter& painter, const QRect& area) const {
    const TPlotContent& content = m_plot.content;
    const TPlotGeometry& geometry = m_layout.geometry;
    const QRect& box = geometry.box;
    painter.fillRect(area, m_colors[EDisplayColor::Background]);
    if (content.channels == 0)
        return;

    const TPlotLook look = Look();
    CPlotPainter plot(painter, m_layout, m_fonts, look, area);
    if (const std::optional<int> channel = content.FirstUnexcitedChannel(geometry.ChannelsIn(box)))
        painter.fillRect(QRect(QPoint(geometry.X(*channel), 0), viewport()->rect().bottomRight()),
                         m_colors[EDisplayColor::DisabledBackground]);
    if (const TPlotResult* result = content.DrawnResult())
        plot.DrawResult(*result);
    if (m_plot.settings.showScale || m_plot.settings.showGrid) {
        const QColor band = AxisBandColor(palette().color(QPalette::Button));
        painter.fillRect(0, 0, box.left(), viewport()->height(), band);
        painter.fillRect(0, look.axisY, viewport()->width(), viewport()->height() - look.axisY, band);
    }
    if (m_plot.settings.showGrid)
        plot.DrawGrid();
    if (m_plot.settings.showScale)
        plot.DrawScale(box.right());

    for (const TPlotCurve& curve : content.comparisons)
        plot.DrawCurve(curve, curve.color);
    if (content.isOwnShown)
        plot.DrawCurve(content.own, content.own.color);
    DrawCursorAndLines(plot);
    plot.DrawLabels();
    DrawBand(painter);
    for (const QRect& tick : PointerTicks())
        painter.fillRect(tick, look.axis);
}

void CWyvView::DrawCursorAndLines(CPlotPainter& plot) const {
    const TPlotGeometry& geometry = m_layout.geometry;
    const auto draw = [&](int x, int top, int bottom, EDisplayColor color) {
        if (x > geometry.box.left() && top <= bottom)
            plot.DrawVertical(x, top, bottom, m_colors[color]);
    };
    if (m_element) {
        // All lines take their height from the spectrum at the main one.
        const double peak = m_plot.content.LargestValueAt(RoundToLong(m_element->lines.front().channel));
        TPlotGeometry nearest = geometry;
        nearest.rounding = 0.5;
        for (const TIdentifiedLine& line : m_element->lines)
            draw(nearest.X(line.channel), geometry.Y(peak * line.relIntensity) - 1, geometry.floor - 1,
                 EDisplayColor::KlmPointer);
    }
    draw(geometry.X(m_plot.viewport.Cursor()), 0,
         (m_identifiedSeries == SERIES_NONE ? geometry.floor : SHORT_CURSOR) - 1, EDisplayColor::Pointer);
}

QRect CWyvView::BandRect() const {
    if (!m_drag || m_drag->tool != EMouseTool::ZoomBand || m_drag->start == m_drag->end)
        return {};
    const auto [left, right] = std::minmax({m_drag->start.x(), m_drag->end.x()});
    return {QPoint(left, 0), QPoint(right, viewport()->height() - 1)};
}

void CWyvView::DrawBand(QPainter& painter) const {
    const QRect band = BandRect();
    if (band.isEmpty())
        return;
    QColor color = m_colors[EDisplayColor::Text];
    for (const int x : {band.left(), band.right()})
        painter.fillRect(x, 0, 1, band.height(), QBrush(color, Qt::Dense4Pattern));
    color.setAlpha(BAND_OPACITY);
    painter.fillRect(band, color);
}

QRegion CWyvView::PointerTicks() const {
    const QRect& box = m_layout.geometry.box;
    if (!m_pointer || !m_plot.settings.showScale || !box.contains(*m_pointer))
        return {};
    return QRegion(box.left() - TICK_LENGTH, m_pointer->y(), TICK_LENGTH, 1) +
           QRect(m_pointer->x(), box.bottom() + 2, 1, TICK_LENGTH);
}
