#pragma once

#include "app/CommandLine.h"
#include "services/ServiceObjects.h"

#include <QObject>

#include <memory>

class CMainFrame;
class CPortOpener;
class CVideoSystem;
struct TModules;

// What the program gets from outside. Tests bring their own.
struct TStartup {
    TCommandLine commandLine;
    TPasswordPrompt askPassword;
    CPortOpener& ports;
    CVideoSystem& video;
};

// The main program. It makes the modules' objects, connects them, and starts and ends them in order. The CApplication
// exists before it.
class CWyvApp final : public QObject, private CNotices {
    Q_OBJECT

  public:
    explicit CWyvApp(TStartup startup);
    ~CWyvApp() override;

    // Runs the start-up, up to a usable window. False when the program cannot or may not run; the user knows why.
    bool Start();

    // The program was started again. Its window comes to the front, and the files open as soon as the start-up is over
    // and no dialog or wait is running.
    void HandOver(const std::vector<std::filesystem::path>& files);

    // The system ends the program: switches the tube off and writes copies of the unsaved spectra. It may be called
    // within any dialog or wait, so the rest follows only when those are gone.
    void EndWithoutQuestions();
    // As copies. No window is touched.
    void KeepUnsavedSpectra();
    // That rest. No event loop may be running.
    void FinishRequestedEnd();

    // Whether the calibration mode has ended without its file.
    bool HasFailed() const { return m_hasFailed; }

    TServices& Services() { return m_objects.services; }
    // These two exist once Start has succeeded.
    CMainFrame& Frame() { return *m_frame; }
    TModules& Modules() { return *m_modules; }

  Q_SIGNALS:
    // The main window has closed and all is saved.
    void Ended();

  private:
    enum class EState { Starting, Running, Ending };

    void ShowBalloon(int command, const TMessageText& message) override;
    void ShowActivity(std::string_view text) override;
    void ShowInstrument(std::string_view caption) override;

    std::optional<std::filesystem::path> ChooseDatabase(const std::string& product,
                                                        const std::filesystem::path& unusable);
    void LoadStartupSettings();
    void CreateMainFrame();
    void OpenFirstDocuments();
    void OpenWaitingFiles();
    // The last two steps. The first switches the instrument off and saves products and settings; the second tells the
    // user when the tube could not be switched off.
    void ExitInstance();
    void WarnOfXrays();

    TStartup m_startup;
    EState m_state = EState::Starting;
    bool m_savesAtExit = false; // from the moment when the products are loaded
    bool m_hasFailed = false;
    std::vector<std::filesystem::path> m_waitingFiles;

    TServiceObjects m_objects;
    std::unique_ptr<CMainFrame> m_frame;
    std::unique_ptr<TModules> m_modules;
};
