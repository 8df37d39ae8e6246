#include "app/Ids.h"
#include "app/SingleInstance.h"
#include "app/ui/WyvApp.h"
#include "camera/VideoSystem.h"
#include "cmdlib/port/DevicePort.h"
#include "common/Ids.h"
#include "device/EmergencyStop.h"
#include "device/TubeGuard.h"
#include "platform/ui/Application.h"
#include "platform/ui/EndRequests.h"
#include "platform/ui/Pictures.h"
#include "resources/WyvRes.h"
#include "services/ui/PasswordDialogs.h"

#include <QApplication>

#include <clocale>
#include <iostream>

#include <syslog.h>

// The program has gone, and perhaps its display too. The system's log shows an emergency on every terminal.
static void WarnOfXrays(int argc, char** argv) {
    const std::string text = LoadText(IDS_ENDED_WITH_TUBE_IN_DOUBT);
    syslog(LOG_EMERG, "%s", text.c_str());
    const QApplication qt(argc, argv);
    const CApplication application(WyvRes(), CSettings());
    Application().Questions().Tell({0, {text}, EIcon::Stop});
}

static int Run(const TCommandLine& commandLine, CSingleInstance& instance) {
    InstallEmergencyStop();
    const CEndRequests endRequests;
    CSerialPortOpener ports;
    CComputerVideo video;
    CWyvApp wyv({commandLine, AskPassword, ports, video});

    QObject::connect(&instance, &CSingleInstance::StartedAgain, &wyv, [&] { wyv.HandOver(instance.TakeFiles()); });
    QObject::connect(&wyv, &CWyvApp::Ended, [] { QApplication::exit(); });
    bool isEndRequested = false;
    QObject::connect(&endRequests, &CEndRequests::EndRequested, &wyv, [&] {
        isEndRequested = true;
        QApplication::exit(); // it cancels the open dialogs too
        wyv.EndWithoutQuestions();
    });
    QObject::connect(&endRequests, &CEndRequests::DisplayLost, &wyv, [&] {
        EmergencyStop(); // a disk or a network may keep the copies waiting
        wyv.KeepUnsavedSpectra();
    });

    const bool hasStarted = wyv.Start();
    if (hasStarted)
        QApplication::exec();
    if (isEndRequested)
        wyv.FinishRequestedEnd();
    return (hasStarted || isEndRequested) && !wyv.HasFailed() ? EXIT_SUCCESS : EXIT_FAILURE;
}

// The options are those of TCommandLine.
int main(int argc, char** argv) {
    PreferX11();
    SetCurrentResources(WyvRes());
    const CTubeGuard guard([&] { WarnOfXrays(argc, argv); });
    const QApplication qt(argc, argv);
    std::setlocale(LC_NUMERIC, "C"); // Qt has taken the user's
    const CApplication application(WyvRes(), CSettings());
    QApplication::setWindowIcon(LoadIcon(IDB_PROGRAM));
    QApplication::setQuitOnLastWindowClosed(false);

    const TCommandLine commandLine = ParseCommandLine(std::vector<std::string>(argv + 1, argv + argc));
    CSingleInstance instance;
    const TResult<bool> isOnly = instance.EnsureSingleInstance(commandLine.files);
    if (!isOnly) {
        // The calibration mode is started by scripts, everything else from a desktop, where nobody sees a terminal.
        if (commandLine.opensRegression)
            std::cerr << isOnly.Error().text << std::endl;
        else
            Application().Questions().Tell(isOnly.Error());
        return EXIT_FAILURE;
    }
    if (*isOnly)
        return Run(commandLine, instance);
    // The program that is running takes over files, but not the calibration mode.
    return commandLine.opensRegression ? EXIT_FAILURE : EXIT_SUCCESS;
}
