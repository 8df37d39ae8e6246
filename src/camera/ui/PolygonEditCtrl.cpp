#include "camera/ui/PolygonEditCtrl.h"

#include <QMouseEvent>
#include <QPainter>

#include <algorithm>

CPolygonEditCtrl::CPolygonEditCtrl(QWidget* parent) : QWidget(parent) {
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void CPolygonEditCtrl::SetPolygon(const QImage& picture, const QPolygon& points) {
    m_picture = picture;
    m_scaled = {};
    m_points = picture.isNull() ? QPolygon() : points;
    m_dragged = -1;
    update();
}

QRect CPolygonEditCtrl::PicturePlace() const {
    const QSize shown = m_picture.size().scaled(size(), Qt::KeepAspectRatio);
    return {QPoint((width() - shown.width()) / 2, 0), shown};
}

double CPolygonEditCtrl::Zoom() const {
    return static_cast<double>(std::max(PicturePlace().width(), 1)) / m_picture.width();
}

QPoint CPolygonEditCtrl::PlaceOf(QPoint point) const {
    return PicturePlace().topLeft() + point * Zoom();
}

int CPolygonEditCtrl::HandleRadius() const {
    return (fontMetrics().ascent() + 1) / 2 * 14 / 10;
}

void CPolygonEditCtrl::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    if (m_picture.isNull())
        return painter.fillRect(rect(), palette().dark());
    const QRect place = PicturePlace();
    if (const QSize pixels = place.size() * devicePixelRatio(); m_scaled.size() != pixels)
        m_scaled = QPixmap::fromImage(m_picture.scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
    painter.drawPixmap(place, m_scaled);

    QPolygon shown = m_points;
    for (QPoint& point : shown)
        point = PlaceOf(point);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QColor(255, 96, 0), 2));
    painter.drawPolygon(shown);
    painter.setPen(Qt::black);
    painter.setBrush(Qt::white);
    // The first lies on top, as it is the one that the mouse takes.
    const QPoint reach(HandleRadius(), HandleRadius());
    for (qsizetype index = shown.size() - 1; index >= 0; --index) {
        const QRectF handle(shown[index] - reach, shown[index] + reach);
        painter.drawEllipse(handle);
        painter.drawText(handle, Qt::AlignCenter, QString::number(index + 1));
    }
}

void CPolygonEditCtrl::mousePressEvent(QMouseEvent* event) {
    for (int index = 0; event->button() == Qt::LeftButton && m_dragged < 0 && index < m_points.size(); ++index) {
        const QPoint away = event->pos() - PlaceOf(m_points[index]);
        if (std::max(std::abs(away.x()), std::abs(away.y())) <= HandleRadius())
            m_dragged = index;
    }
}

void CPolygonEditCtrl::mouseMoveEvent(QMouseEvent* event) {
    if (m_dragged < 0)
        return;
    const QPoint wanted = (event->pos() - PicturePlace().topLeft()) / Zoom();
    const QPoint point(std::clamp(wanted.x(), 0, m_picture.width()), std::clamp(wanted.y(), 0, m_picture.height()));
    if (std::exchange(m_points[m_dragged], point) == point)
        return;
    update();
    Q_EMIT PointMoved(m_dragged);
}

void CPolygonEditCtrl::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton)
        m_dragged = -1;
}
