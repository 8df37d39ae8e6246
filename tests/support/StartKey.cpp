#include <QGuiApplication>
#include <QTest>
#include <QTimer>
#include <QWindow>

// A library that a test loads into the real program, with LD_PRELOAD, in place of a user who presses F5 again and
// again: the program has no other way to be told to measure.

static void KeepPressingStart() {
    auto* timer = new QTimer(QCoreApplication::instance());
    QObject::connect(timer, &QTimer::timeout, [] {
        for (QWindow* window : QGuiApplication::topLevelWindows()) {
            if (window->isVisible() && window->type() == Qt::Window) {
                window->requestActivate(); // no window manager does that here
                QTest::keyClick(window, Qt::Key_F5);
                return;
            }
        }
    });
    // The event loop is not there yet.
    QMetaObject::invokeMethod(
        timer, [timer] { timer->start(std::chrono::milliseconds(50)); }, Qt::QueuedConnection);
}

Q_COREAPP_STARTUP_FUNCTION(KeepPressingStart)
