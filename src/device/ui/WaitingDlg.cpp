#include "device/ui/WaitingDlg.h"

#include <QApplication>
#include <QEventLoop>
#include <QWidget>

void CWaitingDlg::Run() {
    if (m_loop)
        return;
    QEventLoop loop;
    m_loop = &loop;
    m_formerModal = QApplication::activeModalWidget();
    qApp->installEventFilter(this);
    loop.exec();
    // The end of the program ends all loops.
    if (m_loop == &loop)
        End();
}

void CWaitingDlg::End() {
    if (!m_loop)
        return;
    qApp->removeEventFilter(this);
    std::exchange(m_loop, nullptr)->quit();
}

// Releases pass: a key or button that was down when the wait began would stick.
static bool IsInput(const QEvent& event) {
    switch (event.type()) {
    case QEvent::KeyPress:
    case QEvent::Shortcut:
    case QEvent::InputMethod:
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::Wheel:
    case QEvent::ContextMenu:
    case QEvent::TouchBegin:
    case QEvent::TabletPress:
    case QEvent::DragEnter:
    case QEvent::Drop:
        return true;
    case QEvent::Close:
        return event.spontaneous();
    default:
        return false;
    }
}

bool CWaitingDlg::eventFilter(QObject*, QEvent* event) {
    // A newer modal dialog keeps input from all other windows by itself.
    const QWidget* modal = QApplication::activeModalWidget();
    if (!IsInput(*event) || (modal && modal != m_formerModal))
        return false;
    event->ignore();
    return true;
}
