#pragma once

#include "platform/Result.h"
#include "platform/Text.h"

#include <concepts>
#include <functional>
#include <memory>
#include <string>
#include <vector>

enum class EButtons { Ok, OkCancel, YesNo, YesNoCancel, RetryCancel };
enum class EAnswer { Ok, Cancel, Yes, No, Retry, Abort, Ignore };
// Every failure and refusal is a Warning. Stop says that X-rays may escape or go on, and must not be taken for a file
// that was not written.
enum class EIcon { None, Information, Question, Warning, Stop };

// What is shown to the user: a text of the resource library by number, filled with arguments; text 0 shows the first
// argument as it is.
struct TMessageText {
    int text = 0;
    std::vector<TTextArgument> arguments;
    EIcon icon = EIcon::Warning;
    int title = 0;   // 0: the program's name
    int picture = 0; // in place of the icon
    bool isHarmless = false;
};

// Enter gives a question's last answer, No or Cancel, which leaves everything as it is. Enter gives the first answer of
// a harmless question: one whose Yes, OK or Retry cannot delete, replace or discard anything either.
inline TMessageText Harmless(TMessageText question) {
    question.isHarmless = true;
    return question;
}

std::string FormatMessageText(const TMessageText& message);

// How code without windows speaks to the user. The windows implement it; tests answer from a list.
class CQuestions {
  public:
    virtual ~CQuestions() = default;

    virtual EAnswer Ask(const TMessageText& message, EButtons buttons) = 0;
    // Buttons with texts of their own, by number; the index of the chosen one. The last must leave everything as it is:
    // Enter gives it, and so does closing the window.
    virtual int Choose(const TMessageText& message, const std::vector<int>& buttonTexts) = 0;

    // A message that has only to be read.
    void Tell(const TMessageText& message);
    // A template, so that a message in braces is never taken for an error.
    void Tell(const std::same_as<TError> auto& error) { Tell({0, {error.text}}); }
    // Does work that must not wait for somebody to read what it tells, and gives that back. Only messages about X-rays
    // are shown at once.
    [[nodiscard]] std::vector<TMessageText> CollectMessages(const std::function<void()>& work);
    // Whether the user answers Yes rather than No.
    [[nodiscard]] bool Confirm(const TMessageText& question) { return Ask(question, EButtons::YesNo) == EAnswer::Yes; }

    // The text in the status line until the next one; empty: the idle text.
    virtual void ShowStatus(std::string_view text) = 0;

    // The user sees that the program is busy until the returned object goes. Scopes nest.
    class CWait {
      public:
        virtual ~CWait() = default;
    };
    [[nodiscard]] virtual std::unique_ptr<CWait> ShowWait() = 0;

  private:
    std::vector<TMessageText>* m_collected = nullptr; // by CollectMessages, while it works
};
