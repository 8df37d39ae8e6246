#pragma once

#include <QObject>

#include <csignal>
#include <map>

// Chooses the display, if the user has not; call it before QApplication is made. The end of a Wayland compositor ends
// the program at once, and what is not saved is lost. So it uses X11 where that can be had.
void PreferX11();

// How the system asks the program to end. One exists, made in main after QApplication, and after anything else that
// handles signals; it should outlive the windows.
//
// Logging out closes the main window as its close button does; the user may refuse, which cancels the log-out.
//
// SIGTERM, SIGINT and SIGHUP become EndRequested. A program that still runs GRACE_SECONDS after the first of them, or
// after the loss of its display, gets SIGALRM, so that one that hangs ends too.
class CEndRequests : public QObject {
    Q_OBJECT

  public:
    static constexpr unsigned GRACE_SECONDS = 30;

    CEndRequests();
    ~CEndRequests() override; // the signals are handled as before

    // What a log-out does. False: it is to be cancelled.
    bool OnLogOut(bool mayAsk);

  Q_SIGNALS:
    // The program must end now, without questions: it saves what would be lost, then calls QCoreApplication::exit,
    // which cancels open dialogs. Comes once, from the event loop, possibly that of a dialog or a wait.
    void EndRequested();
    // The X server is gone, and the program ends after this call. It can still save, but must touch no window.
    void DisplayLost();

  private:
    void RequestEnd();

    int m_event; // a descriptor that the signal handler makes readable
    std::map<int, struct sigaction> m_formerActions;
    bool m_requested = false;
};
