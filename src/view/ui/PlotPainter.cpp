#include "view/ui/PlotPainter.h"

#include "platform/ui/QtText.h"

#include <QApplication>
#include <QPainter>

static constexpr size_t KEPT_WIDTHS = 2000;
static constexpr int LINE_REACH = 2; // pixels to the sides of its points that a smoothed line may touch

static QFont DesktopFont(int pixelSize) {
    QFont font(QApplication::font().family());
    font.setPixelSize(pixelSize);
    return font;
}

CPlotFonts::TFace::TFace(int pixelSize) : font(DesktopFont(pixelSize)), metrics(font) {}

CPlotFonts::CPlotFonts(int textSize, int tailSize) : m_text(textSize), m_tail(tailSize) {}

QSize CPlotFonts::Extent(EPlotFont font, const std::string& text) const {
    const TFace& face = Face(font);
    if (face.widths.size() > KEPT_WIDTHS)
        face.widths.clear();
    const auto [entry, isNew] = face.widths.try_emplace(text);
    if (isNew)
        entry->second = face.metrics.horizontalAdvance(QtText(text));
    return {entry->second, face.metrics.height()};
}

TMeasureText CPlotFonts::Measure() const {
    return [this](EPlotFont font, const std::string& text) { return Extent(font, text); };
}

CPlotPainter::CPlotPainter(QPainter& painter, const TPlotLayout& layout, const CPlotFonts& fonts, const TPlotLook& look,
                           const QRect& area)
    : m_painter(painter), m_layout(layout), m_geometry(layout.geometry), m_fonts(fonts), m_look(look), m_area(area),
      m_channels(m_geometry.ChannelsIn((area & m_geometry.box).adjusted(-LINE_REACH, 0, LINE_REACH, 0))),
      m_pixelRatio(look.isPage ? 1 : painter.device()->devicePixelRatio()) {}

// On a screen with a fractional scale all lines get the same whole number of its pixels.
void CPlotPainter::FillLine(QPoint from, QPoint to, const QColor& color) {
    const int width = m_look.lineWidth;
    const double thickness = std::max(std::floor(width * m_pixelRatio), 1.0) / m_pixelRatio;
    const QPoint corner(std::min(from.x(), to.x()) - width / 2, std::min(from.y(), to.y()) - width / 2);
    const QSizeF size(std::abs(to.x() - from.x()) + thickness, std::abs(to.y() - from.y()) + thickness);
    m_painter.fillRect(QRectF(corner, size), color);
}

void CPlotPainter::DrawText(QPoint point, Qt::Alignment alignment, EPlotFont font, const std::string& text,
                            const QColor& color) {
    const QSize size = m_fonts.Extent(font, text);
    const auto shift = [alignment](int length, Qt::AlignmentFlag middle, Qt::AlignmentFlag end) {
        return alignment.testFlag(middle) ? length / 2 : alignment.testFlag(end) ? length : 0;
    };
    point -= QPoint(shift(size.width(), Qt::AlignHCenter, Qt::AlignRight),
                    shift(size.height(), Qt::AlignVCenter, Qt::AlignBottom));
    if (!QRect(point, size).adjusted(-LINE_REACH, 0, LINE_REACH, 0).intersects(m_area))
        return;
    m_painter.setFont(m_fonts.Font(font));
    m_painter.setPen(color);
    m_painter.drawText(point.x(), point.y() + m_fonts.Metrics(font).ascent(), QtText(text));
}

// A vertical line for each channel between the two rows that `rowsOf` gives, if any. Channels that share a column share
// one line.
template<class TRowsOf>
void CPlotPainter::DrawColumns(int width, const QColor& color, TRowsOf rowsOf) {
    const QRect& box = m_geometry.box;
    QRect column;
    const auto finish = [&] {
        if (const QRect seen = column & box; !seen.isEmpty() && seen.left() > box.left())
            m_painter.fillRect(seen.left() - width / 2, seen.top(), width, seen.height(), color);
    };
    for (int channel = m_channels.first; channel <= m_channels.last; ++channel) {
        const std::optional<std::pair<int, int>> rows = rowsOf(channel);
        if (!rows)
            continue;
        const int x = m_geometry.X(channel);
        const auto [top, bottom] = std::minmax(rows->first, rows->second);
        if (x != column.left()) {
            finish();
            column = {};
        }
        column |= QRect(QPoint(x, top), QPoint(x, bottom));
    }
    finish();
}

void CPlotPainter::DrawResult(const TPlotResult& result) {
    DrawColumns(m_look.lineWidth, m_look.result, [&](int channel) -> std::optional<std::pair<int, int>> {
        const int top = std::min(m_geometry.Y(result.fit.values[channel]), m_geometry.floor);
        const int bottom = std::min(m_geometry.Y(result.background[channel]), m_geometry.floor);
        if (top == bottom || m_geometry.range.Plotted(result.fit.values[channel]) == 0)
            return std::nullopt;
        return std::pair(top, bottom + (top < bottom ? -1 : 1));
    });
}

void CPlotPainter::DrawGrid() {
    const QRect& box = m_geometry.box;
    for (const TAxisTick& tick : m_layout.countTicks)
        DrawHorizontal(box.left(), box.right(), m_geometry.YOfTick(tick), m_look.grid);
    for (const TAxisTick& tick : m_layout.energyTicks)
        DrawVertical(m_geometry.X(tick.position), box.top(), box.bottom(), m_look.grid);
}

void CPlotPainter::DrawScale(int right) {
    const QRect& box = m_geometry.box;
    const int halfHeight = m_fonts.Metrics(EPlotFont::Axis).height() / 2;
    for (const TAxisTick& tick : m_layout.countTicks) {
        const int y = m_geometry.YOfTick(tick);
        if (y <= halfHeight + 1)
            continue;
        DrawHorizontal(box.left() - m_look.tickLength + 1, box.left(), y, m_look.axis);
        DrawText({box.left() - m_look.numberDistance.x(), y}, Qt::AlignRight | Qt::AlignVCenter, EPlotFont::Axis,
                 tick.text, m_look.axis);
    }
    for (const TAxisTick& tick : m_layout.energyTicks) {
        const int x = m_geometry.X(tick.position);
        DrawVertical(x, m_look.axisY, m_look.axisY + m_look.tickLength - 1, m_look.axis);
        if (x + m_fonts.Extent(EPlotFont::Axis, tick.text).width() / 2 <= right)
            DrawText({x, m_look.axisY + m_look.numberDistance.y()}, Qt::AlignHCenter, EPlotFont::Axis, tick.text,
                     m_look.axis);
    }
    DrawVertical(box.left(), box.top(), m_look.axisY, m_look.axis);
    DrawHorizontal(box.left(), box.right(), m_look.axisY, m_look.axis);
}

// On a logarithmic axis a run of empty channels is not drawn, but for the first of them.
bool CPlotPainter::IsGap(const TPlotCurve& curve, int channel) const {
    const TCountRange& range = m_geometry.range;
    return range.logarithmic && channel > 0 && range.Plotted(curve.values[channel]) == 0 &&
           range.Plotted(curve.values[channel - 1]) == 0;
}

void CPlotPainter::DrawPoints(const TPlotCurve& curve, const QColor& color) {
    static constexpr int LARGEST_POINT = 5;
    const int radius = m_look.curveWidth;
    const int room = m_geometry.X(m_channels.first + 1) - m_geometry.X(m_channels.first);
    const int size = std::clamp(room / 2, 1, LARGEST_POINT);
    m_painter.setPen(QPen(color, m_look.curveWidth));
    for (int channel = m_channels.first; channel <= m_channels.last; ++channel) {
        const QPoint point(m_geometry.X(channel), m_geometry.Y(curve.values[channel]));
        if (point.x() == m_geometry.box.left() || !m_geometry.box.contains(point) || IsGap(curve, channel))
            continue;
        if (m_look.isPage)
            m_painter.drawPolygon(QPolygon({point - QPoint(radius, 0), point - QPoint(0, radius),
                                            point + QPoint(radius, 0), point + QPoint(0, radius)}));
        else if (size > 1)
            m_painter.fillRect(QRect(point - QPoint(size / 2, size / 2), QSize(size, size)), color);
        else
            FillLine(point, point, color);
    }
}

void CPlotPainter::DrawLine(const TPlotCurve& curve, const QColor& color) {
    // A pen of one device pixel is a hundred times quicker than any other. Where that is too thin, it is used twice.
    m_painter.save();
    m_painter.setClipRect(m_geometry.box, Qt::IntersectClip);
    m_painter.setPen(QPen(color, m_look.isPage ? m_look.curveWidth : 0, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    m_painter.setRenderHint(QPainter::Antialiasing);
    const double devicePixel = 1 / m_pixelRatio;

    QPolygonF run;
    run.reserve(m_channels.last - m_channels.first + 1);
    const auto finish = [&] {
        for (int pass = 0; run.size() > 1 && pass < (m_pixelRatio < 2 ? 1 : 2); ++pass) {
            run.translate(pass ? QPointF(devicePixel, devicePixel) : QPointF(devicePixel, devicePixel) / 2);
            m_painter.drawPolyline(run);
        }
        run.clear();
    };
    for (int channel = m_channels.first; channel <= m_channels.last; ++channel) {
        const QPointF point(m_geometry.X(channel), m_geometry.Y(curve.values[channel]));
        if (point.y() >= m_geometry.baseline - 1 && IsGap(curve, channel))
            finish();
        if (run.isEmpty() || point != run.back())
            run.append(point);
    }
    finish();
    m_painter.restore();
}

void CPlotPainter::DrawCurve(const TPlotCurve& curve, const QColor& color) {
    if (!m_area.intersects(m_geometry.box))
        return;
    if (curve.mode == EDrawMode::Points)
        DrawPoints(curve, color);
    else if (curve.mode == EDrawMode::Line)
        DrawLine(curve, color);
    else
        DrawColumns(m_look.curveWidth, color, [&](int channel) -> std::optional<std::pair<int, int>> {
            const int y = m_geometry.Y(curve.values[channel]);
            if (y > m_geometry.box.bottom() || IsGap(curve, channel))
                return std::nullopt;
            return std::pair(y, m_geometry.floor);
        });
}

void CPlotPainter::DrawLabels() {
    static constexpr QPoint RIM[] = {{-1, -1}, {1, -1}, {-1, 1}, {1, 1}};
    const int boxLift = m_look.isPage ? PagePixels(0.5) : 0;
    for (const TPlacedLabel& label : m_layout.labels) {
        const auto write = [&](QPoint shift, const QColor& color) {
            const QPoint corner = QPoint(label.x, label.y) + shift;
            DrawText(corner, Qt::AlignBottom, EPlotFont::LabelHead, label.head, color);
            DrawText(corner + label.tailOffset, Qt::AlignBottom, EPlotFont::LabelTail, label.tail, color);
        };
        if (m_look.hasLabelBoxes)
            m_painter.fillRect(label.Rect().translated(0, label.tailOffset.y() - boxLift) + QMargins(1, 1, 1, 1),
                               m_look.labelGround);
        else if (!m_look.isPage)
            for (const QPoint shift : RIM)
                write(shift, m_look.labelGround);
        write({}, m_look.labelText);
    }
}
