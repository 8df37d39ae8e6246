#include "program/Screen.h"

#include "support/Questions.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMessageBox>
#include <QPushButton>
#include <QThread>
#include <QTimer>

static void CheckEnter(const QMessageBox& box) {
    for (QAbstractButton* button : box.buttons()) {
        const auto* push = qobject_cast<QPushButton*>(button);
        const bool declines = box.buttons().size() == 1 || box.buttonRole(button) == QMessageBox::RejectRole ||
                              box.buttonRole(button) == QMessageBox::NoRole;
        EXPECT_TRUE(declines || !push || !push->isDefault() || !SpeaksOfLoss(box.text().toStdString()))
            << "Enter agrees to this: " << CScreen::Describe(box);
    }
}

CScreen::CScreen(std::function<void(QWidget&)> onShown) : m_onShown(std::move(onShown)) {
    qApp->installEventFilter(this);
}

QWidget* CScreen::Front() {
    QWidget* popup = QApplication::activePopupWidget();
    return popup ? popup : QApplication::activeModalWidget();
}

std::string CScreen::Describe(const QWidget& window) {
    const auto* box = qobject_cast<const QMessageBox*>(&window);
    const QString text = box ? box->text().simplified() : window.windowTitle();
    return text.isEmpty() ? window.metaObject()->className() : '"' + text.toStdString() + '"';
}

bool CScreen::TakesInput(int restingLevel) {
    const auto levelOf = [&](const QWidget* window) { return window ? m_levels[window] + 1 : restingLevel; };
    if (thread()->loopLevel() > levelOf(Front()))
        return false;
    m_hasKeyArrived = false;
    QKeyEvent key(QEvent::KeyPress, Qt::Key_unknown, Qt::NoModifier);
    QCoreApplication::sendEvent(this, &key);
    return m_hasKeyArrived;
}

bool CScreen::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::Show || event->spontaneous() || !watched->isWidgetType())
        return false;
    if (auto& widget = static_cast<QWidget&>(*watched); widget.isWindow()) {
        m_levels[&widget] = thread()->loopLevel();
        m_onShown(widget);
        if (auto* box = qobject_cast<QMessageBox*>(&widget))
            QTimer::singleShot(0, box, [box] { CheckEnter(*box); }); // only now does Qt choose the default button
    }
    return false;
}

bool CScreen::event(QEvent* event) {
    m_hasKeyArrived |= event->type() == QEvent::KeyPress;
    return QObject::event(event);
}
