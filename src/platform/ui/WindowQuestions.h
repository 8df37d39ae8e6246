#pragma once

#include "platform/Questions.h"

class QMessageBox;

// Questions to the user in message boxes, over the window in front.
class CWindowQuestions : public CQuestions {
  public:
    EAnswer Ask(const TMessageText& message, EButtons buttons) override;
    int Choose(const TMessageText& message, const std::vector<int>& buttonTexts) override;
    void ShowStatus(std::string_view text) override;
    std::unique_ptr<CWait> ShowWait() override;
};

// Text, title and icon of a message.
void FillMessageBox(QMessageBox& box, const TMessageText& message);

// While a window waits for its answer the usual pointer is shown, also within a wait.
class CQuestionCursor {
  public:
    CQuestionCursor();
    ~CQuestionCursor();
    CQuestionCursor(const CQuestionCursor&) = delete;
    CQuestionCursor& operator=(const CQuestionCursor&) = delete;

  private:
    bool m_isWaiting;
};
