#pragma once

#include "platform/Questions.h"
#include "platform/Resources.h"

namespace Kez {

// The user sees what the program is busy with, by the number of its text, until the object goes.
class CBusyStatus {
  public:
    CBusyStatus(CQuestions& questions, int text) : m_questions(questions), m_wait(questions.ShowWait()) {
        questions.ShowStatus(LoadText(text));
    }
    ~CBusyStatus() { m_questions.ShowStatus({}); }
    CBusyStatus(const CBusyStatus&) = delete;
    CBusyStatus& operator=(const CBusyStatus&) = delete;

  private:
    CQuestions& m_questions;
    std::unique_ptr<CQuestions::CWait> m_wait;
};

} // namespace Kez
