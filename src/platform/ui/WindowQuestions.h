#pragma once

#include "platform/Questions.h"

// Questions to the user in message boxes, over the window in front.
class CWindowQuestions : public CQuestions {
  public:
    EAnswer Ask(const TMessageText& message, EButtons buttons) override;
    int Choose(const TMessageText& message, const std::vector<int>& buttonTexts) override;
    void ShowStatus(std::string_view text) override;
    std::unique_ptr<CWait> ShowWait() override;
};
