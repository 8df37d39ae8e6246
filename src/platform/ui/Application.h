#pragma once

#include "platform/Commands.h"
#include "platform/Questions.h"
#include "platform/Resources.h"
#include "platform/Settings.h"

#include <memory>

// The application object: the settings, resources and questions of one program. Windows ask it for them; code without
// windows gets them as arguments. One exists, made after QApplication and before the first window.
class CApplication : public CCommandTarget {
  public:
    // Without questions of its own (tests bring theirs) it asks in windows.
    CApplication(const CResourceLibrary& resources, CSettings settings,
                 std::unique_ptr<CQuestions> questions = nullptr);
    ~CApplication() override;

    // The program's name, in the titles of messages: text 57344.
    std::string Name() const { return LoadText(57344); }
    CSettings& Settings() { return m_settings; }
    CQuestions& Questions() { return *m_questions; }

  private:
    CSettings m_settings;
    std::unique_ptr<CQuestions> m_questions;
};

CApplication& Application();
