#include "view/ui/WyvView.h"

#include "document/WyvDoc.h"
#include "platform/Ids.h"
#include "platform/ui/Application.h"
#include "platform/ui/FrameWindow.h"
#include "view/ui/Cursors.h"

#include <QApplication>
#include <QKeyEvent>

// Of the keys that bear these letters on a Latin keyboard.
static constexpr quint32 SCAN_CODE_K = 45;
static constexpr quint32 SCAN_CODE_L = 46;
static constexpr int WHEEL_LINES_IN_HEIGHT = 100; // of the scroll area

// A keyboard with other letters gives the Latin letter of the same key.
static int KeyOf(const QKeyEvent& key) {
    if (key.key() <= Qt::Key_ydiaeresis || key.key() >= Qt::Key_Escape)
        return key.key();
    if (key.nativeScanCode() == SCAN_CODE_K)
        return Qt::Key_K;
    return key.nativeScanCode() == SCAN_CODE_L ? Qt::Key_L : key.key();
}

static bool IsZoomKey(const QKeyEvent& key) {
    return key.modifiers() == (Qt::ControlModifier | Qt::KeypadModifier) &&
           (key.key() == Qt::Key_Plus || key.key() == Qt::Key_Minus);
}

static bool IsDragTool(EMouseTool tool) {
    return tool == EMouseTool::Pan || tool == EMouseTool::ZoomBand;
}

// Work that has used the status line leaves it so. A warning there must not give way to the hint of a mouse mode.
static bool IsStatusLineIdle() {
    const CFrameWindow* frame = Application().MainWindow();
    return frame && frame->GetStatus() == LoadText(IDS_IDLE_MESSAGE);
}

void CWyvView::ShowCursor(Qt::MouseButton held) {
    viewport()->setCursor(PlotCursor(m_modes.Mode(), held));
}

void CWyvView::SetPointer(std::optional<QPoint> point) {
    viewport()->update(PointerTicks());
    m_pointer = QGuiApplication::overrideCursor() ? std::nullopt : point; // the program is busy
    viewport()->update(PointerTicks());
}

bool CWyvView::event(QEvent* event) {
    if (event->type() == QEvent::ShortcutOverride && IsZoomKey(*static_cast<QKeyEvent*>(event))) {
        event->accept();
        return true;
    }
    return QAbstractScrollArea::event(event);
}

bool CWyvView::viewportEvent(QEvent* event) {
    if (event->type() == QEvent::Leave)
        SetPointer(std::nullopt);
    else if (event->type() == QEvent::Enter && IsStatusLineIdle())
        m_modes.ShowStatus();
    return QAbstractScrollArea::viewportEvent(event);
}

void CWyvView::mousePressEvent(QMouseEvent* event) {
    const EMouseTool tool = m_modes.Tool();
    if (event->button() == Qt::LeftButton) {
        if (IsDragTool(tool))
            BeginDrag(event->pos());
        else
            Move(&CViewport::SetCursorFromX, event->pos().x());
    } else if (event->button() == Qt::RightButton) {
        if (!IsDragTool(tool))
            m_document.ShownResult().OpenReport();
        else if (!m_drag)
            ShowCursor(Qt::RightButton);
    }
}

void CWyvView::mouseDoubleClickEvent(QMouseEvent* event) {
    if (IsDragTool(m_modes.Tool()))
        mousePressEvent(event);
    else if (event->button() == Qt::LeftButton)
        Q_EMIT DoubleClicked();
}

void CWyvView::mouseMoveEvent(QMouseEvent* event) {
    const QPoint point = event->pos();
    if (!event->buttons().testFlag(Qt::LeftButton))
        CancelDrag(); // another window has taken the release
    else if (m_drag && m_drag->tool == EMouseTool::Pan)
        Pan(point);
    else if (m_drag)
        StretchBand(point);
    else if (m_modes.Tool() == EMouseTool::Pointer)
        Move(&CViewport::SetCursorFromX, point.x());
    SetPointer(point);
}

void CWyvView::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton && m_drag) {
        FinishDrag(event->pos());
    } else if (event->button() == Qt::RightButton && !m_drag && IsDragTool(m_modes.Tool())) {
        Move(&CViewport::ZoomOutX);
        ShowCursor();
    }
}

void CWyvView::BeginDrag(QPoint point) {
    if (m_plot.content.channels == 0)
        return;
    if (m_modes.Tool() == EMouseTool::ZoomBand)
        point.setX(std::max(point.x(), m_layout.geometry.box.left()));
    m_drag = {m_modes.Tool(), point, point, m_plot.viewport.ScrollPosition()};
    ShowCursor(Qt::LeftButton);
}

// A pan that runs into an end takes a new hold there, so that the plot follows as soon as the pointer turns back.
void CWyvView::Pan(QPoint point) {
    const QPoint wanted = m_drag->scroll + m_drag->end - point;
    const QPoint limit = m_plot.viewport.ScrollLimit();
    const QPoint position(std::clamp(wanted.x(), 0, limit.x()), std::clamp(wanted.y(), 0, limit.y()));
    m_drag->end = point;
    m_drag->scroll = position;

    const CViewport before = m_plot.viewport;
    m_plot.viewport.ScrollXTo(position.x());
    m_plot.viewport.ScrollYTo(position.y());
    FollowViewport(before);
}

void CWyvView::StretchBand(QPoint point) {
    const QRect before = BandRect();
    m_drag->end = {std::max(point.x(), m_layout.geometry.box.left()), point.y()};
    const QMargins edges(2, 0, 2, 0);
    const QRect same = (before & BandRect()) - edges;
    viewport()->update(QRegion((before | BandRect()) + edges) - (same.isValid() ? same : QRect()));
}

void CWyvView::FinishDrag(QPoint point) {
    const TDrag drag = *m_drag;
    CancelDrag();
    const QPoint way = point - drag.start;
    if (std::max(std::abs(way.x()), std::abs(way.y())) < QApplication::startDragDistance()) {
        Move(&CViewport::SetCursorFromX, point.x());
        Move(&CViewport::ZoomInX);
    } else if (drag.tool == EMouseTool::ZoomBand) {
        Move(&CViewport::ZoomToBand, drag.start.x(), point.x());
    }
}

void CWyvView::CancelDrag() {
    if (!m_drag)
        return;
    viewport()->update(BandRect() + QMargins(1, 0, 1, 0));
    m_drag.reset();
    ShowCursor();
}

// Touchpads send small parts of a notch.
void CWyvView::wheelEvent(QWheelEvent* event) {
    constexpr int NOTCH = QWheelEvent::DefaultDeltasPerStep;
    const int angle = event->angleDelta().y();
    m_wheelAngle = angle * m_wheelAngle < 0 ? angle : m_wheelAngle + angle;
    for (int notches = std::abs(m_wheelAngle) / NOTCH; notches > 0; --notches)
        TurnWheel(m_wheelAngle < 0, event->position().toPoint().x());
    m_wheelAngle %= NOTCH;
}

void CWyvView::TurnWheel(bool towardsUser, int x) {
    const CViewport before = m_plot.viewport;
    CViewport& shown = m_plot.viewport;
    const int left = m_layout.geometry.box.left();
    const int width = shown.Size().width();
    // Zooming centres the cursor. It is placed so that the channel under the pointer stays there.
    if (m_modes.Tool() == EMouseTool::Pointer) {
        shown.ScrollX(towardsUser ? EScrollStep::LineForward : EScrollStep::LineBack);
    } else if (IsDragTool(m_modes.Tool()) && !towardsUser) {
        shown.SetCursorFromX(left + (x - left) / 2 + (width - left) / 4);
        shown.ZoomInX();
    } else if (IsDragTool(m_modes.Tool()) && shown.CanZoomOutX()) {
        shown.SetCursorFromX(left + width - x);
        shown.ZoomOutX();
    }
    const int rows = QApplication::wheelScrollLines() * shown.ScrollSize().height() / WHEEL_LINES_IN_HEIGHT;
    shown.ScrollYTo(shown.ScrollPosition().y() + (towardsUser ? rows : -rows));
    FollowViewport(before);
}

void CWyvView::keyPressEvent(QKeyEvent* event) {
    event->accept();
    if (!TakeKey(*event))
        event->ignore();
}

bool CWyvView::TakeKey(const QKeyEvent& key) {
    if (IsZoomKey(key)) {
        Move(key.key() == Qt::Key_Plus ? &CViewport::ZoomInXAtCentre : &CViewport::ZoomOutXAtCentre);
        return true;
    }
    if (key.modifiers() & (Qt::ControlModifier | Qt::AltModifier))
        return false;
    const bool isOnKeypad = key.modifiers().testFlag(Qt::KeypadModifier);
    const int code = KeyOf(key);
    if (code == Qt::Key_Left || code == Qt::Key_Right) {
        Move(&CViewport::StepCursor, code == Qt::Key_Left ? -1 : 1);
    } else if (code == Qt::Key_Space) {
        if (!m_drag && !key.isAutoRepeat())
            m_modes.SetSpacePan(true);
    } else if (code == Qt::Key_Escape) {
        m_modes.Escape();
    } else if (code == Qt::Key_K || (isOnKeypad && code == Qt::Key_Plus)) {
        m_modes.Identify(SERIES_K);
    } else if (code == Qt::Key_L || (isOnKeypad && code == Qt::Key_Comma)) {
        m_modes.Identify(SERIES_L);
    } else if ((code == Qt::Key_Return || code == Qt::Key_Enter) && !key.modifiers().testFlag(Qt::ShiftModifier)) {
        m_document.ShownResult().OpenReport();
    } else {
        return false;
    }
    return true;
}

void CWyvView::keyReleaseEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Space && !event->isAutoRepeat())
        m_modes.SetSpacePan(false);
    else
        event->ignore();
}

// The release of the space bar or of the button would go to another window. The plot looks the same without the focus.
void CWyvView::focusOutEvent(QFocusEvent*) {
    m_modes.SetSpacePan(false);
    CancelDrag();
}
