#include "TestResources.h"

#include "support/DialogChecks.h"

#include "platform/ui/CommandRouter.h"
#include "platform/ui/Dialog.h"

#include <QComboBox>
#include <QLineEdit>
#include <QMenu>
#include <QPlainTextEdit>
#include <QTest>
#include <QTimer>
#include <QVBoxLayout>

namespace {

class CValuesDialog : public CDialog {
  public:
    CValuesDialog() : CDialog(DIALOG_VALUES) {
        Control<QComboBox>(108)->addItems({QStringLiteral("a"), QStringLiteral("b")});
        OnCommand(110, [this] { more++; });
        OnChange(101, [this] { changes++; });
        OnChange(108, [this] { changes++; });
        OnChange(109, [this] { changes++; });
    }

    std::string name = "Fe & Ni";
    int32_t seconds = 30;
    double voltage = 40;
    bool automatic = true;
    int32_t choice = 1;
    int32_t row = 1;
    std::string comment = "one\ntwo";
    int more = 0;
    int changes = 0;

  protected:
    void DoDataExchange(CDataExchange& exchange) override {
        exchange.Text(101, name, 10);
        exchange.Int(102, seconds, 1, 300);
        exchange.Real(103, voltage, 4, 50);
        exchange.Check(104, automatic);
        exchange.Radio(105, choice);
        exchange.Index(108, row);
        exchange.Text(109, comment);
    }
};

class DialogTest : public testing::Test {
  protected:
    static void Show(QWidget& window) {
        window.show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    }

    CTestApplication m_application{TestResources()};
};

} // namespace

TEST(Dialog, HasRoomForItsTexts) {
    ExpectSoundDialogs(TestResources());
}

TEST_F(DialogTest, ValuesComeAndGo) {
    CValuesDialog dialog;
    Show(dialog);
    EXPECT_EQ(dialog.GetText(102), "30");
    EXPECT_TRUE(dialog.IsChecked(106));
    EXPECT_EQ(dialog.GetText(109), "one\ntwo");
    EXPECT_EQ(dialog.changes, 0) << "what the dialog shows is no change by the user";

    dialog.SetText(101, "Cu");
    dialog.SetText(102, " 45 ");
    dialog.SetText(103, "12.5");
    dialog.SetChecked(104, false);
    dialog.SetChecked(105, true);
    dialog.SetText(108, "a");
    ASSERT_TRUE(dialog.UpdateData());
    EXPECT_EQ(dialog.name, "Cu");
    EXPECT_EQ(dialog.seconds, 45);
    EXPECT_EQ(dialog.voltage, 12.5);
    EXPECT_FALSE(dialog.automatic);
    EXPECT_EQ(dialog.choice, 0);
    EXPECT_EQ(dialog.row, 0);

    QTest::keyClicks(dialog.Control(101), QStringLiteral("x"));
    QTest::keyClicks(dialog.Control(109), QStringLiteral("y"));
    EXPECT_EQ(dialog.changes, 2);

    dialog.SetText(108, "c");
    EXPECT_EQ(dialog.GetText(108), "") << "no row has this text";
}

TEST_F(DialogTest, TheFirstWrongFieldStopsAndKeepsTheUserThere) {
    static constexpr struct {
        int id;
        const char* text;
        int message;
    } Cases[] = {
        {102, "", 61712},    {102, "1.5", 61712},         {102, "0", 61714},
        {102, "301", 61714}, {102, "99999999999", 61714}, {103, "nan", 61713},
        {103, "x", 61713},   {103, "50.001", 61715},      {103, "-4", 61715},
    };
    for (const auto& row : Cases) {
        CValuesDialog dialog;
        Show(dialog);
        dialog.SetText(103, "1e9"); // also wrong, but later or overwritten
        dialog.SetText(109, "changed");
        dialog.SetText(row.id, row.text);
        m_application.Questions().told.clear();

        QTest::keyClick(dialog.Control(101), Qt::Key_Return);
        EXPECT_TRUE(dialog.isVisible());
        ASSERT_EQ(m_application.Questions().told.size(), 1u) << row.text;
        EXPECT_EQ(m_application.Questions().told[0].text, row.message) << row.text;
        EXPECT_EQ(QApplication::focusWidget(), dialog.Control(row.id));
        EXPECT_EQ(dialog.Control<QLineEdit>(row.id)->selectedText().toStdString(), row.text);
        EXPECT_EQ(dialog.comment, "one\ntwo");
    }
}

TEST_F(DialogTest, KeysReachTheRightControls) {
    CValuesDialog dialog;
    Show(dialog);
    std::vector<int> order;
    for (int i = 0; i < 11; ++i) {
        order.push_back(QApplication::focusWidget()->objectName().toInt());
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
    }
    EXPECT_EQ(order, (std::vector<int>{101, 102, 103, 104, 106, 107, 108, 109, 110, IDOK, IDCANCEL}));

    QTest::keyClick(&dialog, Qt::Key_S, Qt::AltModifier);
    EXPECT_EQ(QApplication::focusWidget(), dialog.Control(102));
    QTest::keyClick(&dialog, Qt::Key_M, Qt::AltModifier);
    EXPECT_TRUE(QTest::qWaitFor([&] { return dialog.more == 1; }));

    dialog.FocusOn(109, 1, 3);
    EXPECT_EQ(dialog.Control<QPlainTextEdit>(109)->textCursor().selectedText(), QStringLiteral("ne"));
    QTest::keyClick(dialog.Control(109), Qt::Key_Return);
    EXPECT_EQ(dialog.GetText(109), "o\n\ntwo") << "Enter belongs to a field of several lines";
    QTest::keyClick(dialog.Control(109), Qt::Key_Return, Qt::ControlModifier);
    EXPECT_EQ(dialog.result(), IDOK);
}

TEST_F(DialogTest, ButtonsAndKeysEndIt) {
    static constexpr struct {
        int focus;
        Qt::Key key;
        int result;
    } Cases[] = {
        {101, Qt::Key_Return, IDOK}, {101, Qt::Key_Escape, IDCANCEL}, {IDCANCEL, Qt::Key_Return, IDCANCEL},
        {104, Qt::Key_Enter, IDOK},  {108, Qt::Key_Return, IDOK},     {109, Qt::Key_Escape, IDCANCEL},
        {IDOK, Qt::Key_Space, IDOK},
    };
    for (const auto& row : Cases) {
        CValuesDialog dialog;
        QTimer::singleShot(0, &dialog, [&] {
            ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
            dialog.Control(row.focus)->setFocus();
            QTest::keyClick(dialog.Control(row.focus), row.key);
        });
        EXPECT_EQ(dialog.DoModal(), row.result) << row.focus;
    }
}

// A dialog without a default button must not press whichever comes first.
TEST_F(DialogTest, EnterWithoutDefaultButtonDoesNothing) {
    class CPage : public CDialog {
      public:
        CPage() : CDialog(DIALOG_PAGE) {
            setWindowFlags(Qt::Dialog);
            OnCommand(202, [this] { clicks++; });
        }
        int clicks = 0;
    } dialog;
    Show(dialog);
    QTest::keyClick(dialog.Control(201), Qt::Key_Return);
    EXPECT_EQ(dialog.clicks, 0);
    QTest::keyClick(dialog.Control(201), Qt::Key_Tab);
    QTest::keyClick(dialog.Control(202), Qt::Key_Return);
    EXPECT_EQ(dialog.clicks, 1) << "but the button that has the focus";
    QTest::keyClick(dialog.Control(202), Qt::Key_Tab);
    QTest::keyClick(dialog.Control(201), Qt::Key_Return);
    EXPECT_EQ(dialog.clicks, 1);
    EXPECT_TRUE(dialog.isVisible());
}

// Escape and Enter must not take a bar of the main window away.
TEST_F(DialogTest, APaneStaysWhereItIs) {
    QWidget window;
    auto* pane = new CDialog(DIALOG_PAGE, &window);
    auto* layout = new QVBoxLayout(&window);
    layout->addWidget(pane);
    Show(window);
    EXPECT_TRUE(pane->rect().contains(pane->Control(201)->geometry()));
    for (const Qt::Key key : {Qt::Key_Escape, Qt::Key_Return}) {
        QTest::keyClick(pane->Control(201), key);
        EXPECT_TRUE(pane->isVisible());
    }
}

TEST_F(DialogTest, AControlOfItsOwnTakesAPlace) {
    CValuesDialog dialog;
    const QRect place = dialog.Control(102)->geometry();
    auto* button = dialog.Place(102, new QPushButton);
    dialog.Place(110, new QPushButton); // still runs the command
    Show(dialog);
    EXPECT_EQ(dialog.Control(102), button);
    EXPECT_EQ(button->geometry(), place);
    QTest::keyClick(dialog.Control(101), Qt::Key_Tab);
    EXPECT_EQ(QApplication::focusWidget(), button);
    QTest::mouseClick(dialog.Control(110), Qt::LeftButton);
    EXPECT_EQ(dialog.more, 1);
}

TEST_F(DialogTest, ItsOwnMenusAndKeysRunItsCommands) {
    CValuesDialog dialog;
    std::vector<int> ran;
    dialog.OnCommands(COMMAND_CUT, COMMAND_INSERT, [&](int id) { ran.push_back(id); });
    dialog.Commands().SetAccelerators(FRAME);
    Show(dialog);
    dialog.Control(104)->setFocus();
    QTest::keyClick(dialog.Control(104), Qt::Key_X, Qt::ControlModifier);
    QTimer::singleShot(0, &dialog, [] {
        auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
        ASSERT_TRUE(menu);
        EXPECT_EQ(menu->activeAction()->text(), QStringLiteral("Cu&t\tCtrl+X"));
        QTest::keyClick(menu, Qt::Key_Return);
    });
    dialog.Commands().ShowMenu(FRAME, 2, {}, COMMAND_CUT);
    EXPECT_EQ(ran, (std::vector<int>{COMMAND_CUT, COMMAND_CUT}));
}

TEST_F(DialogTest, ControlsAreClonedAndRemoved) {
    CValuesDialog dialog;
    auto* clone = qobject_cast<QLineEdit*>(dialog.CloneControl(101, 500, {10, 20}));
    ASSERT_TRUE(clone);
    EXPECT_EQ(clone->geometry(), dialog.Control(101)->geometry().translated(10, 20));
    dialog.SetText(500, "found");
    EXPECT_EQ(clone->text(), QStringLiteral("found"));
    dialog.RemoveControl(500);
    EXPECT_EQ(dialog.Control(500), nullptr);
    EXPECT_EQ(dialog.CloneControl(999, 500, {}), nullptr);
}

TEST_F(DialogTest, RowsOpenAndClose) {
    CValuesDialog dialog;
    const QSize size = dialog.size();
    const QPoint above = dialog.Control(102)->pos();
    const QPoint below = dialog.Control(104)->pos();
    dialog.ShiftWindowsDown(103, 30);
    EXPECT_EQ(dialog.size(), size + QSize(0, 30));
    dialog.ShiftWindowsDown(103, -50);
    EXPECT_EQ(dialog.size(), size - QSize(0, 20));
    EXPECT_EQ(dialog.Control(102)->pos(), above);
    EXPECT_EQ(dialog.Control(104)->pos(), below - QPoint(0, 20));
}
