#pragma once

#include "support/TestCameras.h"
#include "support/TestInstrument.h"
#include "support/TestServices.h"

#include "app/ui/Modules.h"

#include <QCoreApplication>
#include <QEvent>

// The whole main program in the test's process: a new installation, prepared answers and passwords, and the simulated
// instrument. Tests send commands as menus and keys do, and wait with RunUntil. Links.cmake: set(LINKS
// program_fixture).
class CTestProgram : public CTestApplication {
  public:
    // With the options of the simulator. The program does not run yet.
    explicit CTestProgram(std::initializer_list<const char*> instrument = {})
        : CTestApplication(WyvRes()), m_instrument(instrument) {}
    ~CTestProgram() { Destroy(); }

    // Data, settings and the instrument stay from one start to the next.
    [[nodiscard]] bool Start(const std::vector<std::string>& arguments = {}) { return Make(arguments).Start(); }
    // For what happens before or during the start-up.
    CWyvApp& Make(const std::vector<std::string>& arguments = {}) {
        Destroy();
        return m_app.emplace(TStartup{ParseCommandLine(arguments), m_passwords.Prompt(), m_instrument, m_cameras});
    }
    // As the user ends it. False when a question has kept it open.
    bool Exit() {
        const bool hasEnded = Frame().close();
        if (hasEnded)
            Destroy();
        return hasEnded;
    }

    // False when the command is grey.
    bool Send(int command) { return Frame().Commands().Send(command); }
    TCommandState State(int command) { return Frame().Commands().State(command); }
    [[nodiscard]] bool RunUntil(const std::function<bool()>& condition) { return m_instrument.RunUntil(condition); }
    // Lets the program become idle: captions, panes and buttons are up to date afterwards.
    void Idle() {
        QCoreApplication::processEvents();
        Frame().Commands().Update();
        QCoreApplication::processEvents();
    }

    CWyvApp& App() { return *m_app; }
    CMainFrame& Frame() { return m_app->Frame(); }
    TModules& Modules() { return m_app->Modules(); }
    TServices& Services() { return m_app->Services(); }
    CTestInstrument& Instrument() { return m_instrument; }
    CTestCameras& Cameras() { return m_cameras; } // there is none until one is added
    TScriptedPasswords& Passwords() { return m_passwords; }

  private:
    void Destroy() {
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); // closed documents and their windows
        m_app.reset();
    }

    CTemporaryDataRoot m_dataRoot;
    TScriptedPasswords m_passwords;
    CTestInstrument m_instrument;
    CTestCameras m_cameras;
    std::optional<CWyvApp> m_app;
};
