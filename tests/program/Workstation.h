#pragma once

#include "support/TestCameras.h"
#include "support/TestDesktop.h"
#include "support/TestInstrument.h"
#include "support/TestServices.h"

#include "app/ui/Modules.h"

#include <set>

// The whole program as on a user's desk. Unlike in CTestProgram its questions and password prompts are real windows,
// beneath which time goes on. Its home, its data and its working folder are temporary, and it starts no other program.
//
// A laboratory has worked here before: the first start adds products that measure for a few seconds, one of them in
// two passes and one with a calibration, and the home folder holds stored spectra.
class CWorkstation {
  public:
    static constexpr int SECONDS = 8;
    static constexpr const char* TWO_PASSES = "Two passes";
    static constexpr const char* CALIBRATED = "Brass";
    static constexpr const char* STORED_SPECTRA[] = {"Steel.wyv", "Brass.wyv"};

    // With a model of the simulator. The program does not run yet.
    explicit CWorkstation(const char* model);
    ~CWorkstation();

    [[nodiscard]] bool Start(const std::vector<std::string>& arguments = {});
    // Handles events as main does, until the user or the system has ended the program.
    void Run();
    // As at a log-out or a signal; within any dialog or wait.
    void RequestEnd();
    // From the end of the start-up until the main window has closed.
    bool IsRunning() const { return m_isRunning; }
    // What main does on its return. No function of the program may be running.
    void EndProcess();

    CWyvApp& App() { return *m_app; }
    CMainFrame& Frame() { return m_app->Frame(); }
    TModules& Modules() { return m_app->Modules(); }
    TServices& Services() { return m_app->Services(); }
    CTestInstrument& Instrument() { return m_instrument; }
    CTestCameras& Cameras() { return m_cameras; }
    // A fluorescent screen lies under it.
    CTestCameras::TNode& Camera() { return m_camera; }

    // Of the menus, keys and bars that the launch mode has.
    std::set<int> OfferedCommands();
    // The text of its menu item or button.
    std::string NameOf(int command);

    const std::filesystem::path& Home() const { return m_home.Path(); }
    std::filesystem::path SettingsFile() const { return m_configuration / "Settings.db"; }

    // How often another program would have been started.
    int Launches();

  private:
    void AddProducts();

    CTemporaryFolder m_home;
    CTemporaryFolder m_configuration;
    CTemporaryDataRoot m_dataRoot;
    CTestDesktop m_desktop;
    const std::string m_formerHome = std::getenv("HOME");
    const std::filesystem::path m_formerFolder = std::filesystem::current_path();

    CApplication m_application{WyvRes(), CSettings(SettingsFile(), CSettings::MAIN_ROOT)};
    CTestInstrument m_instrument;
    CTestCameras m_cameras;
    CTestCameras::TNode& m_camera;
    std::optional<CWyvApp> m_app;
    bool m_isRunning = false;
    bool m_isEndRequested = false;
    bool m_hasProducts = false;
    int m_launches = 0;
};
