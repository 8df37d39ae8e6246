#include <QAbstractButton>
#include <QApplication>
#include <QMessageBox>
#include <QSocketNotifier>
#include <QTest>
#include <QTextBrowser>
#include <QTimer>
#include <QWindow>

#include <atomic>
#include <fstream>
#include <iostream>
#include <sstream>

#include <unistd.h>

// A library that a test loads into a real program, with LD_PRELOAD, in place of a user: the programs have no other way
// to be told what to do. It presses the key that the variable PRESSED_KEY names ("F5") again and again, and prints what
// the user sees, a line each: "window TITLE", "message TEXT", "page FILE". They go to the standard output, or into the
// file that the variable SEEN_FILE names.
//
// A line of the standard input names a button of the message that is shown, or another key; an empty one, none. "_exit"
// ends the process as Qt does when a Wayland compositor ends. After "_hang" whoever flushes a file waits for ever, as
// on a network folder that does not answer.
static QKeySequence s_key;
static std::atomic<bool> s_hangs = false;

extern "C" int fsync(int file) {
    while (s_hangs)
        pause();
    return fdatasync(file);
}

static std::ostream& Seen() {
    static std::ofstream file(qEnvironmentVariable("SEEN_FILE").toStdString(), std::ios::app);
    return file.is_open() ? file : std::cout;
}

static void PrintWhatIsShown() {
    for (const QWidget* widget : QApplication::allWidgets()) {
        if (!widget->isVisible())
            continue;
        if (const auto* box = qobject_cast<const QMessageBox*>(widget))
            Seen() << "message " << box->text().simplified().toStdString() << std::endl;
        else if (const auto* browser = qobject_cast<const QTextBrowser*>(widget))
            Seen() << "page " << browser->source().toLocalFile().toStdString() << std::endl;
        else if (widget->isWindow())
            Seen() << "window " << widget->windowTitle().toStdString() << std::endl;
    }
}

static void PressKey() {
    if (s_key.isEmpty())
        return;
    for (QWindow* window : QGuiApplication::topLevelWindows()) {
        if (window->isVisible() && window->type() == Qt::Window && !window->transientParent()) {
            window->requestActivate(); // no window manager does that here
            QTest::keyClick(window, s_key[0].key(), s_key[0].keyboardModifiers());
            return;
        }
    }
}

// Of the message that is shown.
static QAbstractButton* FindButton(const QString& text) {
    if (const auto* message = qobject_cast<QMessageBox*>(QApplication::activeModalWidget()))
        for (QAbstractButton* button : message->buttons())
            if (button->text().remove(u'&') == text)
                return button;
    return nullptr;
}

// False at the end of the input.
static bool TakeLines() {
    char bytes[256];
    const ssize_t count = read(STDIN_FILENO, bytes, sizeof(bytes));
    std::istringstream lines(std::string(bytes, std::max<ssize_t>(count, 0)));
    for (std::string line; std::getline(lines, line);) {
        if (line == "_exit")
            _exit(EXIT_FAILURE);
        if (line == "_hang")
            s_hangs = true;
        else if (QAbstractButton* button = FindButton(QString::fromStdString(line)))
            button->animateClick(); // not within this call, which may not last
        else
            s_key = QKeySequence(QString::fromStdString(line));
    }
    return count > 0;
}

static void KeepPressing() {
    s_key = QKeySequence(qEnvironmentVariable("PRESSED_KEY"));
    // Two timers: one does not fire again while a dialog that its key has opened is waiting.
    for (const auto work : {PrintWhatIsShown, PressKey}) {
        auto* timer = new QTimer(QCoreApplication::instance());
        QObject::connect(timer, &QTimer::timeout, work);
        // The event loop is not there yet.
        QMetaObject::invokeMethod(
            timer, [timer] { timer->start(std::chrono::milliseconds(50)); }, Qt::QueuedConnection);
    }
    auto* input = new QSocketNotifier(STDIN_FILENO, QSocketNotifier::Read, QCoreApplication::instance());
    QObject::connect(input, &QSocketNotifier::activated, input, [input] { input->setEnabled(TakeLines()); });
}

Q_COREAPP_STARTUP_FUNCTION(KeepPressing)
