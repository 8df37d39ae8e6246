#include "KezFixture.h"

#include "editor/ui/FindAlloyDialog.h"

#include <QPlainTextEdit>

using namespace Kez;

namespace {

class Day : public CKezTest {
  protected:
    static constexpr Qt::KeyboardModifier CTRL = Qt::ControlModifier;

    std::string Title() { return Frame().windowTitle().toStdString(); }
    std::vector<int> Told() {
        std::vector<int> numbers;
        for (const auto& message : std::exchange(Questions().told, {}))
            numbers.push_back(message.text);
        return numbers;
    }
};

} // namespace

// What an analyst does with the system's grades from the morning to the evening.
TEST_F(Day, OfAnAnalyst) {
    const std::filesystem::path system = MakeFile("system.db", EDbType::System);
    const std::filesystem::path own = MakeFile("own.db", EDbType::Custom, {});
    EXPECT_EQ(Title(), "Немає бази - Редактор БД сплавів Sprax (розширений режим)");
    Choose(system);
    Press(Qt::Key_O, CTRL);
    ASSERT_TRUE(Db() && Db()->IsWritable());
    EXPECT_EQ(Title(), "system.db - Редактор БД сплавів Sprax (розширений режим)");

    // A grade is found by text, then all that fit a composition.
    Expect<CFindAlloyDialog>([](CFindAlloyDialog& dialog) {
        Type("4");
        SavePicture(dialog, "editor-find-text");
        Press(Qt::Key_Return);
    });
    Press(Qt::Key_F, CTRL);
    EXPECT_EQ(Selected(), "1.4301 ");
    Press(Qt::Key_F3);
    EXPECT_EQ(Selected(), "304 ");
    EXPECT_EQ(m_editor->GetText(IDC_ALLOY_COMPOSITION), "Cr: 18 - 20\nFe: 65 - 75\nNi: 8 - 10.5\n");
    SavePicture(Frame(), "editor");
    Expect<CFindAlloyDialog>([](CFindAlloyDialog& dialog) {
        QTest::mouseClick(dialog.Control(IDC_FIND_BY_COMPOSITION), Qt::LeftButton);
        Type("Cr 18-19\nFe > 60");
        SavePicture(dialog, "editor-find-composition");
        QTest::mouseClick(dialog.Control(IDC_FIND_SELECT_ALL), Qt::LeftButton);
    });
    Press(Qt::Key_F, CTRL);
    EXPECT_EQ(Selected(), "1.4301 304 ");
    EXPECT_EQ(m_editor->GetText(IDC_ALLOY_NAME), "");
    EXPECT_EQ(m_view->CountText(), " Виділено сплави: 2");

    // A new one, with a mistake that is named where it stands.
    Press(Qt::Key_Insert);
    Type("430");
    m_editor->FocusOn(IDC_ALLOY_COMPOSITION);
    Type("Cr: 18 - 16\nFe: > 80");
    Press(Qt::Key_Return, CTRL);
    EXPECT_EQ(Questions().told.at(0).shown, LoadText(IDS_BAD_MAXIMUM));
    EXPECT_EQ(m_editor->Control<QPlainTextEdit>(IDC_ALLOY_COMPOSITION)->textCursor().selectedText(),
              QStringLiteral("Cr: 18 - 16"));
    Type("Cr: 16 - 18");
    Press(Qt::Key_Return, CTRL);
    EXPECT_EQ(Selected(), "430 ");
    EXPECT_EQ(Text(4, COLUMN_COMPOSITION), "Cr: 16 - 18, Fe: > 80");
    EXPECT_EQ(QApplication::focusWidget(), m_view);

    // Second thoughts.
    m_editor->FocusOn(IDC_ALLOY_NAME);
    Type("something else");
    Press(Qt::Key_Escape);
    EXPECT_EQ(m_editor->GetText(IDC_ALLOY_NAME), "430");
    Press(Qt::Key_Insert);
    Press(Qt::Key_Escape);
    EXPECT_EQ(m_view->CountText(), " Сплавів: 5") << "a new alloy that was given up is gone";

    // Into the user's own database.
    Press(Qt::Key_A, CTRL);
    Press(Qt::Key_C, CTRL);
    Press(Qt::Key_S, CTRL);
    EXPECT_FALSE(Frame().Commands().State(ID_FILE_SAVE).enabled);
    EXPECT_EQ(DescribeFile(system), Describe(Db()->Model()));
    Choose(own);
    Press(Qt::Key_O, CTRL);
    Press(Qt::Key_V, CTRL);
    EXPECT_EQ(Selected(), "1.4301 304 316 Spring 430 ");
    EXPECT_EQ(Describe(Db()->Model()), DescribeFile(system));
    Choose(m_folder / "own.csv");
    ASSERT_TRUE(Frame().Commands().Send(ID_EXPORT));
    EXPECT_EQ(std::ranges::count(*ReadWholeFile(m_folder / "own.csv"), '\n'), 6);

    // Home, but not without the changes.
    Frame().Commands().Update();
    EXPECT_TRUE(Title().starts_with("own.db* - "));
    const std::string before = DescribeFile(own);
    Questions().answers = {{IDS_ASK_SAVE_CHANGES, {EAnswer::Cancel}}};
    EXPECT_FALSE(Frame().close());
    EXPECT_TRUE(Db());
    EXPECT_EQ(DescribeFile(own), before);
    Questions().answers = {{IDS_ASK_SAVE_CHANGES, {EAnswer::Yes}}};
    EXPECT_TRUE(Frame().close());
    Frame().Commands().Update(); // the event loop rests once more before it ends
    EXPECT_EQ(DescribeFile(own), DescribeFile(system));
    EXPECT_EQ(Questions().told.size(), 1u);
}
