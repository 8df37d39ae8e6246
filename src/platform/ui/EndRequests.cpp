#include "platform/ui/EndRequests.h"

#include "platform/ui/Application.h"
#include "platform/ui/FrameWindow.h"

#include <QApplication>
#include <QSessionManager>
#include <QSocketNotifier>

#include <atomic>
#include <cerrno>

#include <sys/eventfd.h>
#include <unistd.h>

// All that a signal handler can reach. The first signal takes it.
static std::atomic<int> EventOfSignals = -1;

static CEndRequests* TheRequests = nullptr;

static void OnSignal(int) {
    const int event = EventOfSignals.exchange(-1);
    if (event < 0)
        return;
    const int error = errno;
    alarm(CEndRequests::GRACE_SECONDS);
    eventfd_write(event, 1);
    errno = error;
}

void PreferX11() {
    static constexpr const char* VARIABLE = "QT_QPA_PLATFORM";
    if (qEnvironmentVariableIsSet(VARIABLE))
        return;
    qputenv(VARIABLE, "xcb;wayland");
    qAddPreRoutine([] { qunsetenv(VARIABLE); }); // other programs are not to inherit it
}

CEndRequests::CEndRequests() : m_event(eventfd(0, EFD_CLOEXEC)) {
    connect(qApp, &QGuiApplication::commitDataRequest, this, [this](QSessionManager& session) {
        if (!OnLogOut(session.allowsInteraction()))
            session.cancel();
    });
    // Qt calls exit when it has lost its X server. The objects of main are still there then, and so are the global ones
    // that were made before this registration: it waits until the program is running.
    TheRequests = this;
    const auto followExit = [] {
        std::atexit([] {
            if (!TheRequests)
                return;
            alarm(GRACE_SECONDS);
            Q_EMIT TheRequests->DisplayLost();
        });
    };
    QMetaObject::invokeMethod(this, followExit, Qt::QueuedConnection);
    if (m_event < 0)
        return; // the signals keep their usual effect

    auto* notifier = new QSocketNotifier(m_event, QSocketNotifier::Read, this);
    connect(notifier, &QSocketNotifier::activated, this, [this, notifier] {
        notifier->setEnabled(false);
        RequestEnd();
    });
    EventOfSignals = m_event;
    struct sigaction action = {};
    action.sa_handler = OnSignal;
    action.sa_flags = SA_RESTART;
    for (const int number : {SIGTERM, SIGINT, SIGHUP}) {
        struct sigaction& former = m_formerActions[number];
        sigaction(number, nullptr, &former);
        if (former.sa_handler != SIG_IGN) // whoever started the program wants it to survive this one
            sigaction(number, &action, nullptr);
    }
}

CEndRequests::~CEndRequests() {
    TheRequests = nullptr;
    if (m_event < 0)
        return;
    for (const auto& [number, former] : m_formerActions)
        sigaction(number, &former, nullptr);
    if (EventOfSignals.exchange(-1) < 0)
        alarm(0);
    delete findChild<QSocketNotifier*>();
    close(m_event);
}

bool CEndRequests::OnLogOut(bool mayAsk) {
    if (!mayAsk) {
        RequestEnd();
        return true;
    }
    QWidget* dialog = QApplication::activeModalWidget();
    if (dialog && dialog->windowType() != Qt::SplashScreen) { // the main window cannot be closed under it
        dialog->activateWindow();
        return false;
    }
    return !Application().MainWindow() || Application().MainWindow()->close();
}

void CEndRequests::RequestEnd() {
    if (!std::exchange(m_requested, true))
        Q_EMIT EndRequested();
}
