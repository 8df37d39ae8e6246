#include "platform/Text.h"
#include "support/CodePage.h"
#include "support/Fixture.h"
#include "support/Questions.h"

#include "platform/Files.h"
#include "platform/ui/Application.h"

#include <QCoreApplication>

TEST(Application, TakesTheCodePageFromTheSettings) {
    const CCodePage before(1252);
    const CTemporaryFolder folder;
    CSettings settings(folder / "settings", "Root");
    ASSERT_TRUE(settings.SetInt("Properties", "CodePage", 1251));
    const CApplication application(CurrentResources(), settings);
    EXPECT_EQ(AnsiFromUtf8("Ж"), "\xC6");
}

TEST(Application, TellsOnceThatSettingsAreLost) {
    const CTemporaryFolder folder;
    ASSERT_TRUE(ReplaceWholeFile(folder / "settings", std::string(5000, 'x')));
    for (const bool isFirst : {true, false}) {
        auto questions = std::make_unique<CScriptedQuestions>();
        const std::vector<CScriptedQuestions::TSeen>& told = questions->told;
        const CApplication application(CurrentResources(), CSettings(folder / "settings", "Root"),
                                       std::move(questions));
        QCoreApplication::processEvents();
        ASSERT_EQ(told.size(), isFirst ? 1u : 0u);
        EXPECT_TRUE(!isFirst || told[0].shown.find(folder / "settings.damaged") != std::string::npos);
    }
}
