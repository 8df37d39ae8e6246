#include "platform/ui/ScrollArea.h"

#include <QApplication>
#include <QScrollBar>

#include <utility>

static constexpr int FEWEST_LINES = 4;

CScrollArea::CScrollArea(int lines, QWidget* parent) : QScrollArea(parent), m_lines(lines) {
    setWidgetResizable(true);
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::NoFocus);
    // Tab does it by itself, an access key does not. Under the mouse nothing may move.
    connect(qApp, &QApplication::focusChanged, this, [this](const QWidget*, QWidget* now) {
        const bool isOurs = now && widget() && widget()->isAncestorOf(now);
        if (isOurs && now->height() < viewport()->height() && QApplication::mouseButtons() == Qt::NoButton)
            ensureWidgetVisible(now);
    });
}

void CScrollArea::SetLimit(const QSize& limit) {
    if (std::exchange(m_limit, limit) != limit)
        updateGeometry();
}

QSize CScrollArea::Limited(QSize content) const {
    const int lines = m_lines ? m_lines * fontMetrics().lineSpacing() : QWIDGETSIZE_MAX;
    const QSize most = m_limit.boundedTo({QWIDGETSIZE_MAX, lines});
    const int bar = verticalScrollBar()->sizeHint().width();
    const bool scrollsDown = m_scrollsDown || content.height() > most.height();
    const bool scrollsAcross = content.width() > most.width();
    return (content + QSize(scrollsDown ? bar : 0, scrollsAcross ? bar : 0)).boundedTo(most);
}

QSize CScrollArea::sizeHint() const {
    return Limited(widget()->sizeHint());
}

QSize CScrollArea::minimumSizeHint() const {
    const int least = m_lines ? FEWEST_LINES * fontMetrics().height() : QWIDGETSIZE_MAX;
    return Limited(widget()->minimumSizeHint()).boundedTo({QWIDGETSIZE_MAX, least});
}

bool CScrollArea::viewportEvent(QEvent* event) {
    if (event->type() == QEvent::LayoutRequest)
        updateGeometry();
    return QScrollArea::viewportEvent(event);
}

void CScrollArea::resizeEvent(QResizeEvent* event) {
    QScrollArea::resizeEvent(event);
    const bool scrollsDown = height() < widget()->minimumSizeHint().height();
    if (std::exchange(m_scrollsDown, scrollsDown) != scrollsDown)
        updateGeometry();
}

void BringIntoView(QWidget& widget) {
    for (QWidget* around = widget.parentWidget(); around && !around->isWindow(); around = around->parentWidget())
        if (auto* area = qobject_cast<QScrollArea*>(around))
            area->ensureWidgetVisible(&widget);
}
