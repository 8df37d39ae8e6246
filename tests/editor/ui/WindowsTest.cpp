#include "KezFixture.h"

#include "support/Handheld.h"

#include "common/Paths.h"
#include "editor/ui/ElementsDialog.h"
#include "editor/ui/HandheldDbDialog.h"
#include "editor/ui/StandardPropertiesDialog.h"
#include "editor/ui/StandardsDialog.h"

#include <QLabel>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScreen>

using namespace Kez;

namespace {

class Windows : public CKezTest {
  protected:
    Windows() { EXPECT_TRUE(Open(MakeFile("a.db"))); }

    std::string Names() {
        std::string names;
        for (const auto& alloy : Db()->Model().alloys)
            names += alloy->name + " ";
        return names;
    }
};

} // namespace

// Above all the keys that cut and delete whole alloys.
TEST_F(Windows, KeysBelongToTheFieldThatHasTheFocus) {
    const std::string before = Names();
    static constexpr Qt::KeyboardModifier CTRL = Qt::ControlModifier;
    static constexpr Qt::KeyboardModifier SHIFT = Qt::ShiftModifier;
    Select("316");
    Press(Qt::Key_C, CTRL); // so that there is something to paste
    for (const int field : {IDC_ALLOY_NAME, IDC_ALLOY_DESCRIPTION, IDC_ALLOY_COMPOSITION, IDC_ALLOY_STANDARDS}) {
        Select("304");
        m_editor->FocusOn(field);
        Type("ab");
        Press(Qt::Key_A, CTRL);
        Press(Qt::Key_C, CTRL);
        Press(Qt::Key_Delete);
        EXPECT_EQ(m_editor->GetText(field), "") << field;
        Press(Qt::Key_V, CTRL);
        Press(Qt::Key_Insert, SHIFT);
        EXPECT_EQ(m_editor->GetText(field), "abab") << field;
        Press(Qt::Key_Insert);
        Press(Qt::Key_Home);
        Press(Qt::Key_End, SHIFT);
        Press(Qt::Key_Delete, SHIFT);
        EXPECT_EQ(m_editor->GetText(field), "") << field;
        Press(Qt::Key_X, CTRL);
        Press(Qt::Key_Escape);
        EXPECT_EQ(Names(), before) << field;
    }
    // Nothing can be typed while several alloys are selected, but the keys still mean the field.
    for (const int field : {IDC_ALLOY_NAME, IDC_ALLOY_DESCRIPTION}) {
        m_view->SelectAll();
        QApplication::processEvents();
        m_editor->Control(field)->setFocus();
        for (const auto& [key, modifier] : {std::pair{Qt::Key_Delete, Qt::NoModifier},
                                            {Qt::Key_Delete, SHIFT},
                                            {Qt::Key_X, CTRL},
                                            {Qt::Key_V, CTRL},
                                            {Qt::Key_Insert, SHIFT}})
            Press(key, modifier);
        EXPECT_EQ(Names(), before) << field;
    }
    EXPECT_TRUE(Questions().asked.empty());
}

TEST_F(Windows, TabGoesRoundBetweenTheListAndTheEditor) {
    Select("304");
    m_editor->FocusOn(IDC_ALLOY_NAME);
    Type("x"); // so that all buttons are enabled
    m_view->setFocus();
    std::vector<int> order;
    do {
        Press(Qt::Key_Tab);
        order.push_back(QApplication::focusWidget()->objectName().toInt());
    } while (QApplication::focusWidget() != m_view && order.size() < 100);
    EXPECT_EQ(order, (std::vector<int>{IDC_ALLOY_NAME, IDC_ALLOY_DESCRIPTION, IDC_ALLOY_COMPOSITION,
                                       IDC_ALLOY_STANDARDS, IDC_ALLOY_CHOOSE_ELEMENTS, IDC_ALLOY_CHOOSE_STANDARDS,
                                       IDC_ALLOY_APPLY, IDC_ALLOY_DISCARD, 0}))
        << "the list has no number";
}

TEST_F(Windows, WhatCannotBeAppliedHoldsTheUserThere) {
    const std::filesystem::path other = MakeFile("b.db");
    Select("304");
    m_editor->FocusOn(IDC_ALLOY_COMPOSITION);
    Type("x");
    const std::pair<const char*, std::function<void()>> tries[] = {
        {"select another", [&] { m_view->SelectOnly(0); }},
        {"select all", [&] { Frame().Commands().Send(ID_SELECT_ALL); }},
        {"copy", [&] { Frame().Commands().Send(ID_COPY); }},
        {"find", [&] { Frame().Commands().Send(ID_FIND); }},
        {"new", [&] { Frame().Commands().Send(ID_NEW_ALLOY); }},
        {"save", [&] { Frame().Commands().Send(ID_FILE_SAVE); }},
        {"open", [&] { Open(other); }},
        {"close", [&] { Frame().close(); }},
    };
    for (const auto& [name, attempt] : tries) {
        attempt();
        QApplication::processEvents();
        EXPECT_EQ(Questions().told.size(), 1u) << name;
        EXPECT_EQ(std::exchange(Questions().told, {}).at(0).shown, LoadText(IDS_UNKNOWN_ELEMENT)) << name;
        EXPECT_EQ(Selected(), "304 ") << name;
        EXPECT_TRUE(Db()->HasPendingEdits()) << name;
        EXPECT_EQ(m_editor->focusWidget(), m_editor->Control(IDC_ALLOY_COMPOSITION)) << name;
    }
    Press(Qt::Key_Escape);
    EXPECT_TRUE(Open(other));
}

TEST_F(Windows, CtrlEnterStillAppliesAfterTheButtonWasClicked) {
    Select("Spring");
    m_editor->FocusOn(IDC_ALLOY_DESCRIPTION);
    Type("first ");
    QTest::mouseClick(m_editor->Control(IDC_ALLOY_APPLY), Qt::LeftButton);
    EXPECT_FALSE(Db()->HasPendingEdits());
    m_editor->FocusOn(IDC_ALLOY_DESCRIPTION);
    Type("second ");
    Press(Qt::Key_Return, Qt::ControlModifier);
    EXPECT_FALSE(Db()->HasPendingEdits());
}

TEST_F(Windows, ElementsAndStandardsComeFromTheirLists) {
    Select("Spring");
    Expect<CElementsDialog>([](CElementsDialog& dialog) {
        auto& list = *dialog.findChild<CAutoListView*>();
        Type("co"); // a symbol, as in the list
        EXPECT_EQ(list.GetSelectedItems(), std::vector{26});
        dialog.SetText(IDC_ELEMENTS_TEMPLATE, LoadText(IDS_CHOICE_UP_TO));
        SavePicture(dialog, "editor-elements");
        Press(Qt::Key_Return);
        list.SelectOnly(23);
        Press(Qt::Key_Return);
        Press(Qt::Key_Escape);
    });
    m_editor->SetText(IDC_ALLOY_COMPOSITION, "C: < 0.6\nFe: > 90");
    QTest::mouseClick(m_editor->Control(IDC_ALLOY_CHOOSE_ELEMENTS), Qt::LeftButton);
    EXPECT_EQ(m_editor->GetText(IDC_ALLOY_COMPOSITION), "C: < 0.6\nFe: > 90\nCo: < макс\nCr: < макс\n");
    Type("5");
    EXPECT_EQ(m_editor->GetText(IDC_ALLOY_COMPOSITION), "C: < 0.6\nFe: > 90\nCo: < 5\nCr: < макс\n");
    m_editor->SetText(IDC_ALLOY_COMPOSITION, "Co: < 5");

    // A standard that nobody knows is made on the way, or named as a mistake.
    m_editor->FocusOn(IDC_ALLOY_STANDARDS);
    Type("a240\nGB 1220");
    Expect<CStandardPropertiesDialog>([](CStandardPropertiesDialog& dialog) {
        EXPECT_EQ(dialog.GetText(IDC_STANDARD_NAME), "GB 1220");
        Press(Qt::Key_Escape);
    });
    Press(Qt::Key_Return, Qt::ControlModifier);
    EXPECT_TRUE(Questions().told.empty());
    EXPECT_EQ(m_editor->Control<QPlainTextEdit>(IDC_ALLOY_STANDARDS)->textCursor().selectedText(),
              QStringLiteral("GB 1220"));
    Expect<CStandardPropertiesDialog>([](CStandardPropertiesDialog& dialog) {
        dialog.FocusOn(IDC_STANDARD_COUNTRY);
        Type("China");
        SavePicture(dialog, "editor-standard");
        Press(Qt::Key_Return);
    });
    Press(Qt::Key_Return, Qt::ControlModifier);
    EXPECT_EQ(m_editor->GetText(IDC_ALLOY_STANDARDS), "A240\nGB 1220\n");
    EXPECT_EQ(Text(m_view->GetSelectedItems().at(0), COLUMN_COUNTRIES), "China, USA");

    // Its deletion shows in the list and in the editor.
    Questions().answers = {{IDS_ASK_DELETE_STANDARDS, {EAnswer::Yes}}};
    Expect<CStandardsDialog>([](CStandardsDialog& dialog) {
        auto& list = *dialog.findChild<CAutoListView*>();
        list.SelectOnly(2);
        EXPECT_TRUE(dialog.Control(IDC_STANDARDS_CHANGE)->isEnabled());
        SavePicture(dialog, "editor-standards");
        list.SelectAll();
        EXPECT_FALSE(dialog.Control(IDC_STANDARDS_CHANGE)->isEnabled());
        list.SelectOnly(2);
        QTest::mouseClick(dialog.Control(IDC_STANDARDS_DELETE), Qt::LeftButton);
        EXPECT_FALSE(dialog.Control(IDC_STANDARDS_ADD)->isEnabled()) << "nothing is selected";
        list.SelectOnly(1);
        QTest::mouseClick(dialog.Control(IDC_STANDARDS_ADD), Qt::LeftButton);
        Press(Qt::Key_Escape);
    });
    QTest::mouseClick(m_editor->Control(IDC_ALLOY_CHOOSE_STANDARDS), Qt::LeftButton);
    EXPECT_EQ(m_editor->GetText(IDC_ALLOY_STANDARDS), "A240\nEN 10088\n");
    EXPECT_TRUE(Db()->HasPendingEdits());
}

TEST_F(Windows, TheListOfStandardsHasThoseMadeOnTheWay) {
    Select("304");
    m_editor->FocusOn(IDC_ALLOY_STANDARDS);
    Type("GB 1220");
    Questions().answers = {{IDS_ASK_DELETE_STANDARDS, {EAnswer::Yes}}};
    Expect<CStandardsDialog>([](CStandardsDialog& dialog) {
        Expect<CStandardPropertiesDialog>([&dialog](CStandardPropertiesDialog& made) {
            EXPECT_EQ(made.parentWidget(), &dialog);
            Press(Qt::Key_Return);
        });
        QTest::mouseClick(dialog.Control(IDC_STANDARDS_DELETE), Qt::LeftButton); // what was typed is applied first
        const auto* rows = dialog.findChild<CAutoListView*>()->model();
        EXPECT_EQ(rows->index(0, 0).data(), QStringLiteral("EN 10088"));
        EXPECT_EQ(rows->index(1, 0).data(), QStringLiteral("GB 1220"));
        Press(Qt::Key_Escape);
    });
    QTest::mouseClick(m_editor->Control(IDC_ALLOY_CHOOSE_STANDARDS), Qt::LeftButton);
}

TEST_F(Windows, FailedWritesLeaveTheRowsAndTheirAlloys) {
    Select("304");
    Questions().answers = {{IDS_ASK_DELETE_ALLOYS, {EAnswer::Yes, EAnswer::Yes}}};
    {
        const CBrokenTable broken(Db()->ModelPath(), "DELETE ON Alloys");
        Press(Qt::Key_Delete);
        EXPECT_EQ(Selected(), "304 ");
    }
    {
        const CBrokenTable broken(Db()->ModelPath(), "INSERT ON Alloys");
        Press(Qt::Key_Insert);
        EXPECT_EQ(m_view->CountText(), " Виділено сплави: 1");
    }
    EXPECT_EQ(Questions().told.size(), 2u);
    m_editor->FocusOn(IDC_ALLOY_NAME);
    Type("304L\n");
    EXPECT_EQ(Selected(), "304L ") << "the next write goes through, and the row shows it";
    Press(Qt::Key_Delete);
    EXPECT_EQ(Names(), "316 1.4301 Spring ");
    EXPECT_EQ(m_view->GetFocusedItem(), 0);
    EXPECT_EQ(Selected(), "");
}

TEST_F(Windows, WithoutRightsTheSystemsGradesAreToBeRead) {
    const std::filesystem::path system = MakeFile("system.db", EDbType::System);
    (void)m_application.Settings().SetInt("Settings", "Kez Rights", 0);
    Start();
    ASSERT_TRUE(Open(system));
    EXPECT_EQ(Frame().windowTitle().toStdString(), "system.db (тільки читання) - Редактор БД сплавів Sprax");
    Select("304");
    EXPECT_TRUE(m_editor->Control<QLineEdit>(IDC_ALLOY_NAME)->isReadOnly());
    EXPECT_FALSE(m_editor->Control<QLabel>(IDC_ALLOY_PADLOCK)->pixmap().isNull()) << "a padlock";
    for (const int command : {ID_NEW_ALLOY, ID_CUT, ID_PASTE, ID_DELETE, ID_MARK_CUSTOM, ID_OPTIMIZE})
        EXPECT_FALSE(Frame().Commands().State(command).enabled) << command;
    EXPECT_TRUE(Frame().Commands().State(ID_COPY).enabled);
    QTest::mouseDClick(m_view->viewport(), Qt::LeftButton, {}, QPoint(10, m_view->viewport()->height() - 5));
    EXPECT_EQ(m_view->CountText(), " Виділено сплави: 1");
}

TEST_F(Windows, ANewDatabaseIsThereOnceItIsSaved) {
    const std::filesystem::path file = m_folder / "new.db";
    for (const EAnswer save : {EAnswer::No, EAnswer::Yes}) {
        Choose(file);
        ASSERT_TRUE(Frame().Commands().Send(ID_NEW_DB));
        EXPECT_EQ(Db()->FilePath(), file);
        EXPECT_EQ(m_view->CountText(), " Сплавів: 0");
        Questions().answers = {{IDS_ASK_SAVE_CHANGES, {save}}};
        ASSERT_TRUE(Frame().Commands().Send(ID_CLOSE_DB));
        EXPECT_FALSE(Db());
        EXPECT_EQ(std::filesystem::exists(file), save == EAnswer::Yes);
    }

    // In the place of the one that is open.
    const std::filesystem::path open = MakeFile("open.db");
    ASSERT_TRUE(Open(open));
    Expect<QFileDialog>([&open](QFileDialog& dialog) {
        dialog.findChild<QLineEdit*>()->setText(QString::fromStdString(open.string()));
        Expect<QMessageBox>([](QMessageBox& sure) { sure.button(QMessageBox::Yes)->click(); });
        QTest::keyClick(dialog.findChild<QLineEdit*>(), Qt::Key_Return);
    });
    ASSERT_TRUE(Frame().Commands().Send(ID_NEW_DB));
    EXPECT_EQ(Db()->FilePath(), open);
    EXPECT_EQ(m_view->CountText(), " Сплавів: 0");
}

TEST_F(Windows, ADatabaseOfTheHandheldIsChosen) {
    const CTestHandheld handheld;
    const std::string alloys = *ReadWholeFile(MakeFile("b.db"));
    handheld.WriteFile("\\Application Data\\Tornhale\\SpraxCe\\Gold\\Alloys\\Custom.db", alloys);
    ASSERT_TRUE(Frame().Commands().Send(ID_OPEN_FROM_HANDHELD));
    EXPECT_TRUE(Frame().windowTitle().startsWith(QStringLiteral("Custom.db (КПК) - ")));
    EXPECT_EQ(m_application.Settings().GetInt("PdaDbs", "WndW"), 0) << "no window, no place to remember";

    handheld.WriteFile("\\Application Data\\Tornhale\\SpraxCe\\Steel\\Alloys\\Custom.db", alloys);
    Expect<CHandheldDbDialog>([](CHandheldDbDialog& dialog) {
        Press(Qt::Key_End);
        SavePicture(dialog, "editor-handheld");
        Press(Qt::Key_Return);
    });
    ASSERT_TRUE(Frame().Commands().Send(ID_OPEN_FROM_HANDHELD));
    EXPECT_EQ(Db()->FilePath(), "/Application Data/Tornhale/SpraxCe/Steel/Alloys/Custom.db");
}

TEST_F(Windows, ReturnToTheirPlace) {
    const QSize screen = Frame().screen()->availableSize();
    EXPECT_EQ(Frame().frameSize().boundedTo(screen), Frame().frameSize()) << "at first they fit a small screen too";
    Frame().setGeometry(30, 40, 750, 560);
    QApplication::processEvents();
    const int height = m_editor->height();
    Frame().resize(750, 620);
    QApplication::processEvents();
    EXPECT_EQ(m_editor->height(), height) << "the list takes what the window gets";
    const QRect place = Frame().geometry();
    Start();
    EXPECT_EQ(Frame().geometry(), place);
    EXPECT_EQ(m_editor->height(), height);

    Frame().move(5000, 5000);
    Start();
    EXPECT_TRUE(Frame().screen()->geometry().intersects(Frame().geometry())) << "where it can be seen";
}

TEST_F(Windows, TheNextStartOffersWhatWasNotSaved) {
    const auto startAnew = [this](const std::filesystem::path& database = {}) {
        Start(database);
        QApplication::processEvents();
    };
    m_kez->KeepUnsavedChanges();
    startAnew();
    EXPECT_TRUE(Questions().asked.empty()) << "nothing was changed";

    const std::string stored = *ReadWholeFile(m_folder / "a.db");
    ASSERT_TRUE(Open(m_folder / "a.db"));
    Select("304");
    m_editor->FocusOn(IDC_ALLOY_NAME);
    Type("304L"); // and not yet applied
    m_kez->KeepUnsavedChanges();
    static constexpr int OPEN = 0;
    static constexpr int LATER = 2;
    Questions().choices = {{IDS_UNSAVED_CHANGES_FOUND, {LATER, OPEN}}};
    startAnew();
    EXPECT_FALSE(Db());
    EXPECT_EQ(*ReadWholeFile(m_folder / "a.db"), stored);
    startAnew(m_folder / "a.db"); // the file as it is must not take their place
    ASSERT_TRUE(Db());
    EXPECT_EQ(Names(), "304L 316 1.4301 Spring ");
    EXPECT_EQ(ListFiles(m_folder.Path(), "*.db").size(), 1u) << "no program takes a draft for a database";
    ASSERT_TRUE(m_kez->Documents().ActiveDocument()->IsModified());
    ASSERT_TRUE(m_kez->Documents().ActiveDocument()->DoSave(m_folder / "a.db"));
    startAnew();
    EXPECT_EQ(Questions().asked.size(), 2u);
}
