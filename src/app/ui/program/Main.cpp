#include "app/SingleInstance.h"
#include "app/ui/WyvApp.h"
#include "cmdlib/port/DevicePort.h"
#include "common/Ids.h"
#include "device/EmergencyStop.h"
#include "platform/ui/Application.h"
#include "platform/ui/EndRequests.h"
#include "platform/ui/Pictures.h"
#include "resources/WyvRes.h"
#include "services/ui/PasswordDialogs.h"

#include <QApplication>

#include <clocale>
#include <iostream>

static int Run(const TCommandLine& commandLine, CSingleInstance& instance) {
    InstallEmergencyStop();
    const CEndRequests endRequests;
    CSerialPortOpener ports;
    CWyvApp wyv({commandLine, AskPassword, ports});

    QObject::connect(&instance, &CSingleInstance::StartedAgain, &wyv, [&] { wyv.HandOver(instance.TakeFiles()); });
    QObject::connect(&wyv, &CWyvApp::Ended, [] { QApplication::exit(); });
    // After exit, open dialogs are cancelled and no message waits for an answer.
    bool isEndRequested = false;
    QObject::connect(&endRequests, &CEndRequests::EndRequested, &wyv, [&] {
        isEndRequested = true;
        QApplication::exit();
        wyv.EndWithoutQuestions();
    });

    if (!wyv.Start())
        return isEndRequested ? EXIT_SUCCESS : EXIT_FAILURE;
    QApplication::exec();
    QApplication::exit(); // exec has allowed waiting again
    return EXIT_SUCCESS;
}

// The options are those of TCommandLine.
int main(int argc, char** argv) {
    const QApplication qt(argc, argv);
    std::setlocale(LC_NUMERIC, "C"); // Qt has taken the user's
    const CApplication application(WyvRes(), CSettings());
    QApplication::setWindowIcon(LoadIcon(IDB_PROGRAM));
    QApplication::setQuitOnLastWindowClosed(false);

    const TCommandLine commandLine = ParseCommandLine(std::vector<std::string>(argv + 1, argv + argc));
    CSingleInstance instance;
    const TResult<bool> isOnly = instance.EnsureSingleInstance(commandLine.files);
    if (!isOnly) {
        std::cerr << isOnly.Error().text << std::endl;
        return EXIT_FAILURE;
    }
    return *isOnly ? Run(commandLine, instance) : EXIT_SUCCESS;
}
