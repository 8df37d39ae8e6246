#include "platform/Resources.h"
#include "support/Questions.h"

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

TEST(Resources, FindTextsAndDataOfTheCurrentLibrary) {
    static constexpr TTextResource Texts[] = {{7, "Seven"}, {8, ""}};
    static constexpr TDataResource Data[] = {{"SQL", "ALLOYSDB_CREATE", "CREATE"}};
    CCurrentResources current(Texts);
    CResourceLibrary& library = current.library;
    library.AddData(Data);

    EXPECT_EQ(LoadText(7), "Seven");
    EXPECT_EQ(LoadText(9), "");
    EXPECT_TRUE(library.HasText(8));
    EXPECT_FALSE(library.HasText(9));
    EXPECT_EQ(library.Data("sql", "AlloysDb_Create"), "CREATE");
    EXPECT_EQ(library.Data("sql", "Other"), "");
    EXPECT_FALSE(library.HasDuplicates());

    static constexpr TTextResource Again[] = {{7, "Other"}};
    library.AddTexts(Again);
    EXPECT_TRUE(library.HasDuplicates());
    EXPECT_EQ(LoadText(7), "Seven");
}

TEST(Questions, ShowTextsFilledWithTheirArguments) {
    static constexpr TTextResource Texts[] = {{7, "Replace \"%s\"?"}};
    const CCurrentResources current(Texts);
    CScriptedQuestions questions;
    questions.answers = {EAnswer::Yes};
    EXPECT_EQ(questions.Ask({.text = 7, .arguments = {"Проба"}}, EButtons::YesNo), EAnswer::Yes);
    EXPECT_EQ(questions.asked[0].shown, "Replace \"Проба\"?");
    questions.Tell({.arguments = {"100 %s"}});
    EXPECT_EQ(questions.told[0].shown, "100 %s");
}
