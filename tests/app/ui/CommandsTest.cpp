#include "support/TestProgram.h"

#include "app/Ids.h"
#include "platform/Files.h"
#include "platform/ui/QtText.h"
#include "services/CommandIds.h"

#include <QMenuBar>
#include <QTest>

#include <set>

// Visits every menu of the tables, the menu bar too.
static void ForEachMenu(std::span<const TMenuItem> items,
                        const std::function<void(std::span<const TMenuItem>)>& visit) {
    visit(items);
    for (const TMenuItem& item : items)
        if (item.items)
            ForEachMenu({item.items, item.itemCount}, visit);
}

// By command.
static std::map<int, std::string> MenuTexts(int menu) {
    std::map<int, std::string> texts;
    ForEachMenu(WyvRes().Menu(menu)->items, [&](std::span<const TMenuItem> items) {
        for (const TMenuItem& item : items)
            EXPECT_TRUE(!item.command || texts.emplace(item.command, item.text).second) << item.text;
    });
    return texts;
}

TEST(Commands, EveryMenuCommandHasExactlyOneOwner) {
    CTestProgram program;
    ASSERT_TRUE(program.Start({"--@home"}));
    const std::vector<CCommandTarget*> route = program.Frame().CommandRoute();
    for (const int menu : {IDR_MAIN_FRAME, IDR_OPERATOR_FRAME})
        for (const auto& [id, text] : MenuTexts(menu))
            EXPECT_EQ(std::ranges::count_if(route, [id](auto* target) { return target->HandlesCommand(id); }), 1)
                << id << " " << text;
}

TEST(Commands, MenusHavePromptsAndTheirOwnKeysWhichTheHelpNames) {
    const QString help = QtText(*ReadWholeFile(WYV_SOURCE_DIR "/src/resources/help/keys.html"));
    for (const int menu : {IDR_MAIN_FRAME, IDR_OPERATOR_FRAME}) {
        ForEachMenu(WyvRes().Menu(menu)->items, [](std::span<const TMenuItem> items) {
            std::set<QKeySequence> accessKeys;
            for (const TMenuItem& item : items) {
                const QKeySequence key = QKeySequence::mnemonic(QString::fromUtf8(item.text));
                EXPECT_TRUE(key.isEmpty() || accessKeys.insert(key).second) << item.text;
                EXPECT_TRUE(key.isEmpty() || !item.command || !WyvRes().Text(item.command).empty()) << item.text;
            }
        });
        std::set<QString> keys;
        for (const auto& [id, text] : MenuTexts(menu)) {
            const QString key = QString::fromUtf8(text).section(u'\t', 1);
            EXPECT_TRUE(key.isEmpty() || keys.insert(key).second) << text;
            EXPECT_TRUE(help.contains(key)) << "the help's page of keys lacks that of " << text;
        }
    }
}

TEST(Commands, OnlyTheMakerHasTheHomeMenusAndAnOperatorOnlyTheRoutine) {
    struct TCase {
        std::vector<std::string> arguments;
        bool hasHome;
        bool hasOptions;
    };
    CTestProgram program;
    for (const TCase& test : {TCase{{}, false, true}, {{"--@home"}, true, true}, {{"--operator"}, false, false}}) {
        ASSERT_TRUE(program.Start(test.arguments));
        const auto has = [&](int id) { return FindMenuContainingCommand(*program.Frame().menuBar(), id) != nullptr; };
        EXPECT_EQ(has(ID_PULSE_PROCESSOR), test.hasHome);
        EXPECT_EQ(has(ID_SYNTHETIC_SPECTRUM), test.hasHome);
        EXPECT_EQ(has(ID_PRODUCT_OPTIONS), test.hasOptions);
        // The changer and the spinner stay switched on from one launch to the next, whatever its mode.
        for (const int id : {ID_MEASURE_STOP, ID_SAMPLE_CHANGER_MODE, ID_SPINNER_MODE, ID_SAMPLE_SERIES})
            EXPECT_TRUE(has(id)) << id;
    }
}

TEST(Commands, TheKeyOfCloseIsNotLostToTheMenuOfTheChildWindow) {
    CTestProgram program;
    ASSERT_TRUE(program.Start());
    program.Frame().activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&program.Frame()));
    ASSERT_TRUE(program.Send(ID_FILE_NEW));
    const size_t before = program.Modules().spectra.All().size();
    QTest::keyClick(program.Frame().windowHandle(), Qt::Key_W, Qt::ControlModifier);
    program.Idle();
    EXPECT_EQ(program.Modules().spectra.All().size(), before - 1);
}

TEST(Commands, TheAlloysMenuListsAtMostTwentyDatabases) {
    CTestProgram program;
    for (const size_t more : {0, 25}) {
        for (size_t i = 0; i < more; i++)
            ASSERT_TRUE(ReplaceWholeFile(AlloyDbPath("R&D " + std::to_string(i)), ""));
        ASSERT_TRUE(program.Start());
        QList<QAction*> items =
            FindMenuContainingCommand(*program.Frame().menuBar(), ID_ALLOY_DATABASE_FIRST)->actions();
        items.removeIf([](const QAction* item) { return !item->isVisible(); });
        ASSERT_EQ(items.size(), more ? 20 : program.Modules().alloys.Databases().size());
        EXPECT_EQ(items.front()->text().toStdString(), program.Modules().alloys.Databases().front()->DisplayName());
        EXPECT_EQ(items.back()->text().contains(u"R&&D"), more > 0);
    }
}
