#pragma once

#include "support/Fixture.h"
#include "support/Questions.h"

#include "platform/ui/Application.h"

// The application object of a test of windows: settings in a folder of its own, answers from lists.
class CTestApplication {
  public:
    explicit CTestApplication(const CResourceLibrary& resources)
        : m_application(resources, CSettings(m_folder / "settings", CSettings::MAIN_ROOT), MakeQuestions()) {}

    CScriptedQuestions& Questions() { return *m_questions; }
    CSettings& Settings() { return m_application.Settings(); }
    const CTemporaryFolder& Folder() const { return m_folder; }

  private:
    std::unique_ptr<CQuestions> MakeQuestions() {
        auto questions = std::make_unique<CScriptedQuestions>();
        m_questions = questions.get();
        return questions;
    }

    CTemporaryFolder m_folder;
    CScriptedQuestions* m_questions = nullptr;
    CApplication m_application;
};
