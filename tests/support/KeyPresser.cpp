#include <QApplication>
#include <QMessageBox>
#include <QTest>
#include <QTextBrowser>
#include <QTimer>
#include <QWindow>

#include <iostream>

// A library that a test loads into a real program, with LD_PRELOAD, in place of a user: the programs have no other way
// to be told what to do. It presses the key that the variable PRESSED_KEY names ("F5") again and again, and prints what
// the user sees, a line each: "window TITLE", "message TEXT", "page FILE".

static void PrintWhatIsShown() {
    for (const QWidget* widget : QApplication::allWidgets()) {
        if (!widget->isVisible())
            continue;
        if (const auto* box = qobject_cast<const QMessageBox*>(widget))
            std::cout << "message " << box->text().simplified().toStdString() << std::endl;
        else if (const auto* browser = qobject_cast<const QTextBrowser*>(widget))
            std::cout << "page " << browser->source().toLocalFile().toStdString() << std::endl;
        else if (widget->isWindow())
            std::cout << "window " << widget->windowTitle().toStdString() << std::endl;
    }
}

static void PressKey() {
    for (QWindow* window : QGuiApplication::topLevelWindows()) {
        if (window->isVisible() && window->type() == Qt::Window && !window->transientParent()) {
            window->requestActivate(); // no window manager does that here
            QTest::keyClick(window, QKeySequence(qEnvironmentVariable("PRESSED_KEY"))[0].key());
            return;
        }
    }
}

static void KeepPressing() {
    // Two timers: one does not fire again while a dialog that its key has opened is waiting.
    for (const auto work : {PrintWhatIsShown, PressKey}) {
        auto* timer = new QTimer(QCoreApplication::instance());
        QObject::connect(timer, &QTimer::timeout, work);
        // The event loop is not there yet.
        QMetaObject::invokeMethod(
            timer, [timer] { timer->start(std::chrono::milliseconds(50)); }, Qt::QueuedConnection);
    }
}

Q_COREAPP_STARTUP_FUNCTION(KeepPressing)
