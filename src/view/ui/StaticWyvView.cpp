#include "view/ui/StaticWyvView.h"

#include "periodic/Ids.h"
#include "platform/Resources.h"
#include "platform/ui/QtText.h"
#include "view/Ids.h"
#include "view/ui/WyvView.h"

#include <QMouseEvent>
#include <QPainter>
#include <qdrawutil.h>

// In pixels.
static constexpr int TEXT_SIZE = 11;
static constexpr int ELEMENT_SIZE = 12;
static constexpr int ATOMIC_NUMBER_SIZE = 9;
static constexpr int ARROW_WIDTH = 40;
static constexpr int BASELINES[] = {13, 27};
static constexpr int CAPTION_GAP = 5;
static constexpr int SMALLEST_COLUMN_GAP = 4;
static constexpr int LARGEST_COLUMN_GAP = 28;
static constexpr int NARROWEST_WITH_READINGS = 342;
static constexpr int NARROWEST_WITH_ALL_DECIMALS = 502;

static QFont SizedFont(QFont font, int pixelSize, bool bold = false) {
    font.setPixelSize(pixelSize);
    font.setBold(bold);
    return font;
}

CStaticWyvView::CStaticWyvView(CWyvView& view, QWidget* parent) : QWidget(parent), m_view(view) {
    setAttribute(Qt::WA_OpaquePaintEvent);
    setMouseTracking(true);
    setWhatsThis(QtText(LoadText(IDS_OVERVIEW_POPUP)));
    setContextMenuPolicy(Qt::PreventContextMenu);
    // Keys and commands always belong to the plot.
    setFocusPolicy(Qt::ClickFocus);
    setFocusProxy(&view);
    connect(&view, &CWyvView::PlotChanged, this, [this] { update(); });
    connect(&view, &CWyvView::CursorChanged, this, [this] { update(HeaderRect()); });
}

void CStaticWyvView::paintEvent(QPaintEvent* event) {
    QPainter painter(this);
    painter.fillRect(event->rect(), m_view.Colors()[EDisplayColor::Background]);
    if (m_view.Plot().content.channels == 0)
        return;
    if (!HeaderRect().contains(event->rect()))
        DrawSpectrum(painter);
    DrawHeader(painter);
}

void CStaticWyvView::DrawSpectrum(QPainter& painter) const {
    const TPlotContent& content = m_view.Plot().content;
    const TDisplayColors& colors = m_view.Colors();
    const TOverviewLayout layout = LayOutOverview(m_view.Plot(), size());
    const TPlotGeometry& geometry = layout.geometry;
    const QRect window = layout.isWindowWhole ? geometry.box : layout.window;

    const QColor inactive = colors[EDisplayColor::InactiveBackground];
    for (const QRect& outside : QRegion(geometry.box) - window)
        painter.fillRect(outside, inactive);
    if (const std::optional<int> channel = content.FirstUnexcitedChannel({0, content.channels - 1})) {
        const QColor disabled = colors[EDisplayColor::DisabledBackground];
        const int grey = (inactive.red() + disabled.red()) / 2;
        const QRect unexcited = geometry.box.adjusted(geometry.X(*channel), 0, 0, 0);
        painter.fillRect(unexcited, disabled);
        painter.fillRect(unexcited & window, QColor(grey, grey, grey));
    }

    if (content.isEmpty || !content.isOwnShown)
        return;
    QPoint previous(-1, -1);
    for (int channel = 0; channel < content.channels; ++channel) {
        const double value = content.own.values[channel];
        const QPoint point(geometry.X(channel), geometry.Y(value));
        if (point != previous && (value > 0 || !geometry.range.logarithmic))
            painter.fillRect(point.x(), point.y(), 1, 1, colors[EDisplayColor::Spectrum]);
        previous = point;
    }
}

void CStaticWyvView::DrawHeader(QPainter& painter) const {
    qDrawShadePanel(&painter, HeaderRect(), palette(), false, 1, &palette().button());
    DrawRangeArrows(painter);
    DrawReadings(painter);
}

void CStaticWyvView::DrawRangeArrows(QPainter& painter) const {
    static const QPolygon ARROW({{1, 16}, {15, 2}, {15, 8}, {ARROW_WIDTH, 8}, {ARROW_WIDTH, 24}, {15, 24}, {15, 30}});
    const QRect number(8, 8, ARROW_WIDTH - 9, 16);
    const QTransform mirror(-1, 0, 0, 1, width(), 0);
    const TChannelSpan visible = m_view.Plot().viewport.Visible();

    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(m_view.Colors()[EDisplayColor::Background]);
    painter.drawPolygon(ARROW);
    painter.drawPolygon(mirror.map(ARROW));
    painter.setFont(SizedFont(font(), TEXT_SIZE));
    painter.setPen(m_view.Colors()[EDisplayColor::Text]);
    painter.drawText(number, Qt::AlignCenter, QString::number(visible.first));
    painter.drawText(mirror.mapRect(number), Qt::AlignCenter, QString::number(visible.last));
    painter.restore();
}

std::vector<CStaticWyvView::TReading> CStaticWyvView::Readings() const {
    const TPlot& plot = m_view.Plot();
    if (width() < NARROWEST_WITH_READINGS || plot.content.channels == 0)
        return {};
    const auto caption = [](int text) { return QtText(LoadText(text)) + u':'; };
    const auto count = [](double value) { return QString::number(static_cast<qint64>(std::max(value, 0.0))); };
    const int cursor = plot.viewport.Cursor();
    const auto energy = [&](int channel) {
        return QString::number(EnergyFromChannel(channel, plot.content.calibration.energy), 'f',
                               width() < NARROWEST_WITH_ALL_DECIMALS ? 3 : 6);
    };
    const QString largestCount = count(plot.all.maximumCount);
    const TWindowCounts window = GetWindowCounts(plot);

    TReading element;
    if (m_view.Modes().IdentifiedSeries() != SERIES_NONE)
        element = {caption(IDS_COLUMN_ELEMENT),
                   m_view.ElementAtCursor() ? QtText(m_view.ElementAtCursor()->text) : QString(),
                   {},
                   TReading::EKind::Element};
    return {
        {caption(IDS_OVERVIEW_CHANNEL), count(cursor), count(plot.content.channels)},
        {caption(IDS_OVERVIEW_COUNTS), count(plot.content.own.counts[cursor]), largestCount},
        {caption(IDS_OVERVIEW_ENERGY), energy(cursor), energy(plot.content.channels), TReading::EKind::Energy},
        element,
        {QtText(LoadText(IDS_OVERVIEW_TOP)), QString::number(window.top), largestCount},
        {QtText(LoadText(IDS_OVERVIEW_BOTTOM)), QString::number(window.bottom), largestCount},
    };
}

// The columns stand in the middle between the arrows. Where they have no room, the last one is left out.
void CStaticWyvView::DrawReadings(QPainter& painter) const {
    const std::vector<TReading> readings = Readings();
    const QFont plain = SizedFont(font(), TEXT_SIZE);
    const QFontMetrics metrics(plain);
    const int room = width() - 2 * ARROW_WIDTH;

    struct TColumn {
        int caption;
        int whole;
    };
    std::vector<TColumn> columns;
    int used = 0;
    for (size_t i = 0; i < readings.size(); i += 2) {
        const auto wider = [&](QString TReading::*text) {
            return std::max(metrics.horizontalAdvance(readings[i].*text),
                            metrics.horizontalAdvance(readings[i + 1].*text));
        };
        const int caption = wider(&TReading::caption) + CAPTION_GAP;
        const int whole = caption + wider(&TReading::widest);
        if (used + whole + SMALLEST_COLUMN_GAP * std::ssize(columns) > room)
            break;
        columns.push_back({caption, whole});
        used += whole;
    }

    const int count = static_cast<int>(columns.size());
    const int gap = std::min((room - used) / (count + 1), LARGEST_COLUMN_GAP);
    int x = (width() - used - gap * (count - 1)) / 2;
    for (size_t i = 0; i < columns.size(); x += columns[i++].whole + gap)
        for (const size_t row : {0, 1}) {
            const TReading& reading = readings[2 * i + row];
            painter.setFont(plain);
            painter.setPen(IsDark() ? palette().color(QPalette::Highlight).lighter()
                                    : palette().color(QPalette::Highlight).darker(130));
            painter.drawText(x, BASELINES[row], reading.caption);
            DrawValue(painter, {x + columns[i].caption, BASELINES[row]}, reading);
        }
}

void CStaticWyvView::DrawValue(QPainter& painter, QPoint place, const TReading& reading) const {
    const QColor red = IsDark() ? QColor(255, 150, 150) : QColor(Qt::darkRed);
    painter.setPen(reading.kind == TReading::EKind::Energy ? red : palette().color(QPalette::ButtonText));
    if (reading.kind == TReading::EKind::Element && m_view.ElementAtCursor()) {
        const EElementRepresentation representation = m_view.Plot().settings.elementRepresentation;
        if (representation == EElementRepresentation::Symbol) {
            const QString number = QString::number(m_view.ElementAtCursor()->number);
            painter.setFont(SizedFont(font(), ATOMIC_NUMBER_SIZE));
            painter.drawText(place + QPoint(0, 2), number); // low: raised, it would be a mass number
            place.rx() += painter.fontMetrics().horizontalAdvance(number) + 2;
        }
        const bool isName = representation == EElementRepresentation::Name;
        painter.setFont(SizedFont(font(), isName ? TEXT_SIZE : ELEMENT_SIZE, !isName));
    }
    painter.drawText(place, reading.value);
}

void CStaticWyvView::CentreMainViewAt(int x) {
    const int channels = m_view.Plot().content.channels;
    m_view.Move(&CViewport::CentreOnChannel, x * channels / std::max(width(), 1));
}

void CStaticWyvView::ShowCursor(QPoint point) {
    const TPlot& plot = m_view.Plot();
    if (!plot.viewport.CanZoomOutX())
        unsetCursor();
    else if (m_isDragging)
        setCursor(Qt::ClosedHandCursor);
    else
        setCursor(LayOutOverview(plot, size()).window.contains(point) ? Qt::OpenHandCursor : Qt::ArrowCursor);
}

void CStaticWyvView::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton || HeaderRect().contains(event->pos()))
        return;
    m_isDragging = true;
    mouseMoveEvent(event);
}

void CStaticWyvView::mouseMoveEvent(QMouseEvent* event) {
    m_isDragging = m_isDragging && event->buttons().testFlag(Qt::LeftButton);
    if (m_isDragging)
        CentreMainViewAt(event->pos().x());
    ShowCursor(event->pos());
}

void CStaticWyvView::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton)
        m_isDragging = false;
    ShowCursor(event->pos());
}
