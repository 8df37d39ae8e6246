#pragma once

#include "platform/Questions.h"
#include "platform/Resources.h"

#include <QRegularExpression>
#include <gtest/gtest.h>

#include <algorithm>
#include <deque>
#include <map>

// Whether a question of either program speaks of something that its user may lose. Enter must not agree to that.
inline bool SpeaksOfLoss(const std::string& question) {
    static constexpr std::string_view WORDS[] = {"elete",  "eplace", "iscard", "emove", "verwrite", " lose",
                                                 "undone", "nmark",  "идал",   "амін",  "трат"};
    static const QRegularExpression names(QStringLiteral(R"("[^"]*"|\S*/\S*)")); // like that of the folder "Replaced"
    const std::string words = QString::fromStdString(question).remove(names).toStdString();
    return std::ranges::any_of(WORDS, [&](std::string_view word) { return words.find(word) != words.npos; });
}

// Answers as prepared and records what the user would have seen. A question without an answer fails the test, and so
// does one whose Enter loses something.
class CScriptedQuestions : public CQuestions {
  public:
    template<class T>
    using TPrepared = std::map<int, std::deque<T>>; // the answers to each question, by the number of its text
    struct TSeen {
        int text;          // its number
        std::string shown; // filled with its arguments
        EIcon icon;
        bool operator==(int number) const { return text == number; }
    };

    TPrepared<EAnswer> answers; // to Ask
    TPrepared<int> choices;     // to Choose

    std::vector<TSeen> told; // messages that have only to be read
    std::vector<TSeen> asked;
    std::vector<std::string> status;
    int waits = 0; // all that were shown
    int openWaits = 0;

    EAnswer Ask(const TMessageText& message, EButtons buttons) override {
        if (buttons == EButtons::Ok) {
            told.push_back(Seen(message));
            return EAnswer::Ok;
        }
        const std::string text =
            message.text ? std::string(CurrentResources().Text(message.text)) : Seen(message).shown;
        EXPECT_FALSE(message.isHarmless && SpeaksOfLoss(text)) << "Enter agrees to this: " << text;
        return Answer(message, answers, EAnswer::Cancel);
    }

    int Choose(const TMessageText& message, const std::vector<int>& buttonTexts) override {
        return Answer(message, choices, static_cast<int>(buttonTexts.size()) - 1);
    }

    void ShowStatus(std::string_view text) override { status.emplace_back(text); }

    std::unique_ptr<CWait> ShowWait() override {
        waits++;
        return std::make_unique<COpenWait>(openWaits);
    }

  private:
    class COpenWait : public CWait {
      public:
        explicit COpenWait(int& open) : m_open(open) { m_open++; }
        ~COpenWait() override { m_open--; }

      private:
        int& m_open;
    };

    static TSeen Seen(const TMessageText& message) { return {message.text, FormatMessageText(message), message.icon}; }

    template<class T>
    T Answer(const TMessageText& message, TPrepared<T>& prepared, T otherwise) {
        asked.push_back(Seen(message));
        std::deque<T>& answers = prepared[message.text];
        if (answers.empty()) {
            ADD_FAILURE() << "Nobody expected this question: " << message.text << " " << asked.back().shown;
            return otherwise;
        }
        const T answer = answers.front();
        answers.pop_front();
        return answer;
    }
};
