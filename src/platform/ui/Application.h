#pragma once

#include "platform/Commands.h"
#include "platform/Ids.h"
#include "platform/Questions.h"
#include "platform/Resources.h"
#include "platform/Settings.h"
#include "platform/ui/Help.h"
#include "platform/ui/WheelGuard.h"

#include <QTranslator>

#include <memory>

class CFrameWindow;
class QWidget;

// The application object: the settings, resources, questions and help of one program. The editor's windows ask it for
// all of them, those of the main program only for help and the front window: they get TServices. One exists, made after
// QApplication and before the first window.
class CApplication : public CCommandTarget {
  public:
    // Tests bring questions of their own; without any, the program asks in windows.
    CApplication(const CResourceLibrary& resources, CSettings settings,
                 std::unique_ptr<CQuestions> questions = nullptr);
    ~CApplication() override;

    // The program's name, in the titles of messages.
    std::string Name() const { return LoadText(IDS_APP_TITLE); }
    CSettings& Settings() { return m_settings; }
    CQuestions& Questions() { return *m_questions; }
    CHelp& Help() { return m_help; }

    // Null before it is made and after its end.
    CFrameWindow* MainWindow() const { return m_mainWindow; }
    void SetMainWindow(CFrameWindow* window) { m_mainWindow = window; }

    // What a new message or dialog belongs to, and must outlive it: the modal or active window, else the main window.
    QWidget* FrontWindow() const;

  private:
    CSettings m_settings;
    std::unique_ptr<CQuestions> m_questions;
    CHelp m_help;
    CFrameWindow* m_mainWindow = nullptr;
    QTranslator m_toolkitTexts;
    CWheelGuard m_wheelGuard;
};

CApplication& Application();
