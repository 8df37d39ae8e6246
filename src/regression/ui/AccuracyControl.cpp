#include "regression/ui/AccuracyControl.h"

#include "common/Numbers.h"
#include "platform/ui/QtText.h"
#include "regression/FormulasText.h"
#include "regression/Ids.h"
#include "services/DisplayColors.h"

#include <QLayout>
#include <QMouseEvent>
#include <QPainter>
#include <QScreen>
#include <QTextDocument>
#include <QToolTip>

static constexpr QColor ONE_ERROR(128, 128, 128);
static constexpr QColor TWO_ERRORS(64, 64, 64);
static constexpr QColor AXIS_MARK(0, 255, 128);
static constexpr QColor EXCLUDED(96, 96, 96);
static constexpr QColor OUTLIER(255, 0, 0);
static constexpr double POINT_RADIUS = 2.5; // from the middle of a pixel to the far edge of the second next

CAccuracyControl::CAccuracyControl() {
    setMouseTracking(true);
}

void CAccuracyControl::SetAccuracyColours(const TDisplayColors& colors) {
    m_background = colors[EDisplayColor::Background];
    m_line = colors[EDisplayColor::Pointer];
    m_points = colors[EDisplayColor::Spectrum];
    update();
}

void CAccuracyControl::SetData(TAccuracyData data) {
    m_data = std::move(data);
    update();
}

QSize CAccuracyControl::sizeHint() const {
    static constexpr int LINES = 19;
    return QSize(LINES, LINES) * fontMetrics().height();
}

static void DrawBands(QPainter& painter, int side, int distance, const QColor& line) {
    const std::pair<QColor, int> bands[] = {{ONE_ERROR, distance}, {TWO_ERRORS, 2 * distance}, {line, 0}};
    for (const auto& [color, shift] : bands) {
        painter.setPen(color);
        painter.drawLine(0, side - shift, side, -shift);
        painter.drawLine(0, side + shift, side, shift);
    }
}

// Small arrows at the lower and the left edge.
static void DrawAxisMarks(QPainter& painter, int side, QPoint end) {
    painter.fillRect(end.x() - 1, side - 4, 3, 3, AXIS_MARK);
    painter.fillRect(end.x() - 2, side - 2, 5, 1, AXIS_MARK);
    painter.fillRect(end.x(), side - 6, 1, 5, AXIS_MARK);
    painter.fillRect(2, end.y() - 1, 2, 3, AXIS_MARK);
    painter.fillRect(1, end.y() - 2, 1, 5, AXIS_MARK);
    painter.fillRect(1, end.y(), 5, 1, AXIS_MARK);
}

static void DrawErrorBars(QPainter& painter, QPoint at, int across, int upwards) {
    const auto drawBar = [&](QPoint half, QPoint cap) {
        painter.drawLine(at - half, at + half);
        for (const QPoint end : {at - half, at + half})
            painter.drawLine(end - cap, end + cap);
    };
    drawBar({across, 0}, {0, 1});
    drawBar({0, upwards}, {1, 0});
}

void CAccuracyControl::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const int side = Side();
    painter.setClipRect(0, 0, side, side);
    painter.fillRect(rect(), m_background);
    if (m_data.points.empty())
        return;

    const CAccuracyLayout layout(m_data, side);
    const auto pixelOf = [&](double certified, double calculated) {
        return QPoint(RoundToLong(layout.X(certified)), RoundToLong(layout.Y(calculated)));
    };
    DrawBands(painter, side, RoundToLong(layout.Pixels(m_data.combinedError)), m_line);
    for (const double end : {layout.Minimum(), layout.Maximum()})
        DrawAxisMarks(painter, side, pixelOf(end, end));

    painter.setPen(m_background.lightnessF() > 0.75 ? Qt::black : Qt::white);
    for (const TAccuracyPoint& point : m_data.points)
        DrawErrorBars(painter, pixelOf(point.certified, point.calculated), int(layout.Pixels(point.error)),
                      int(layout.Pixels(m_data.errorRms)));

    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    for (const TAccuracyPoint& point : m_data.points) {
        painter.setBrush(!point.included ? EXCLUDED : point.IsOutlier() ? OUTLIER : m_points);
        painter.drawEllipse(pixelOf(point.certified, point.calculated) + QPointF(0.5, 0.5), POINT_RADIUS, POINT_RADIUS);
    }
}

void CAccuracyControl::ShowTip(QPoint mouse) {
    const std::string tip = m_data.points.empty() ? std::string() : CAccuracyLayout(m_data, Side()).TipAt(mouse);
    if (tip.empty())
        QToolTip::hideText();
    else
        QToolTip::showText(mapToGlobal(mouse), Qt::convertFromPlainText(QtText(tip)), this);
}

bool CAccuracyControl::Click(const QMouseEvent& event) {
    if (m_data.points.empty() || event.button() != Qt::LeftButton)
        return false;
    const TAccuracyData shown = m_data; // whoever hears of the click sets new data
    const std::vector<CAccuracyLayout::TSpot> spots = CAccuracyLayout(shown, Side()).SpotsAt(event.pos());
    for (const CAccuracyLayout::TSpot& spot : spots)
        if (spot.point)
            Q_EMIT SampleClicked(spot.point->sample);
    return !spots.empty();
}

// A button takes the tip away; it comes back, with what the click has changed, when the button is released.
void CAccuracyControl::mouseReleaseEvent(QMouseEvent* event) {
    ShowTip(event->pos());
}

void CAccuracyControl::mouseMoveEvent(QMouseEvent* event) {
    ShowTip(event->pos());
}

void CAccuracyControl::mousePressEvent(QMouseEvent* event) {
    Click(*event);
}

void CAccuracyControl::mouseDoubleClickEvent(QMouseEvent* event) {
    if (!Click(*event) && event->button() == Qt::LeftButton)
        Q_EMIT DoubleClicked();
}

CAccuracyControlDlg::CAccuracyControlDlg(QWidget* parent, std::string_view title, std::string_view formula,
                                         bool usesFpaOutput)
    : CDialog(IDD_ACCURACY, parent), m_plot(Place(IDC_ACCURACY_PLOT, new CAccuracyControl)) {
    setWindowTitle(QtText(title));
    SetText(IDC_ACCURACY_FORMULA, formula);
    SetText(IDC_ACCURACY_LEGEND, ExplainFormulaLetters(usesFpaOutput));
}

bool CAccuracyControlDlg::OnInitDialog() {
    const QRect area = screen()->availableGeometry();
    const QMargins margins = layout()->contentsMargins();
    const int titleHeight = 2 * fontMetrics().height(); // the desktop has not yet made the frame
    const QSize extra(margins.left() + margins.right(),
                      sizeHint().height() - m_plot->sizeHint().height() + titleHeight);
    const int side =
        std::max(LargePlotSide(area.width(), area.height(), extra.width(), extra.height()), m_plot->sizeHint().width());
    m_plot->setFixedSize(side, side);
    move(area.center() - QRect(QPoint(), extra + QSize(side, side)).center());
    return true;
}
