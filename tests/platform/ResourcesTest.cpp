#include "platform/Resources.h"
#include "support/Questions.h"
#include "support/TestProcess.h"

#include <gtest/gtest.h>

// The current library for one test.
class CCurrentResources {
  public:
    explicit CCurrentResources(std::span<const TTextResource> texts) {
        library.AddTexts(texts);
        SetCurrentResources(library);
    }
    ~CCurrentResources() { SetCurrentResources(m_before); }

    CResourceLibrary library;

  private:
    const CResourceLibrary& m_before = CurrentResources();
};

TEST(Resources, FindTextsOfTheCurrentLibrary) {
    static constexpr TTextResource TEXTS[] = {{7, "Seven"}, {8, ""}};
    CCurrentResources current(TEXTS);
    CResourceLibrary& library = current.library;

    EXPECT_EQ(LoadText(7), "Seven");
    EXPECT_EQ(LoadText(9), "");

    CExpectedDefects defects;
    static constexpr TTextResource AGAIN[] = {{7, "Other"}};
    library.AddTexts(AGAIN);
    EXPECT_EQ(defects.reported.size(), 1u);
    EXPECT_EQ(LoadText(7), "Seven");
}

TEST(Questions, ShowTextsFilledWithTheirArguments) {
    static constexpr TTextResource TEXTS[] = {{7, "Replace \"%s\"?"}};
    const CCurrentResources current(TEXTS);
    CScriptedQuestions questions;
    questions.answers = {{7, {EAnswer::Yes}}};
    EXPECT_EQ(questions.Ask({.text = 7, .arguments = {"Проба"}}, EButtons::YesNo), EAnswer::Yes);
    EXPECT_EQ(questions.asked[0].shown, "Replace \"Проба\"?");
    questions.Tell({.arguments = {"100 %s"}});
    EXPECT_EQ(questions.told[0].shown, "100 %s");
}
