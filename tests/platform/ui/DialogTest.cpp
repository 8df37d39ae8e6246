#include "TestResources.h"

#include "support/DialogChecks.h"

#include "platform/ui/CommandRouter.h"
#include "platform/ui/Dialog.h"

#include <QClipboard>
#include <QComboBox>
#include <QLineEdit>
#include <QMenu>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTest>
#include <QTimer>
#include <QVBoxLayout>

namespace {

class CValuesDialog : public CDialog {
  public:
    explicit CValuesDialog(int id) : CDialog(id) {
        Control<QComboBox>(IDC_CHOICE)->addItems({QStringLiteral("a"), QStringLiteral("b")});
        OnCommand(IDC_MORE, [this] { more++; });
        OnChange(IDC_NAME, [this] { changes++; });
        OnChange(IDC_CHOICE, [this] { changes++; });
        OnChange(IDC_COMMENT, [this] { changes++; });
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
        exchange.Text(IDC_NAME, name);
        exchange.Int(IDC_SECONDS, seconds, 1, 300);
        exchange.Real(IDC_VOLTAGE, voltage, 4, 50);
        exchange.Check(IDC_AUTOMATIC, automatic);
        exchange.Radio(IDC_FIRST, choice);
        exchange.Index(IDC_CHOICE, row);
        exchange.Text(IDC_COMMENT, comment);
    }
};

class DialogTest : public testing::TestWithParam<ETestResource> {
  protected:
    static void Show(QWidget& window) {
        window.show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    }

    CTestApplication m_application{TestResources()};
};

} // namespace

TEST(Dialog, AnAccessKeyDoesNotReachBeneathAModalDialog) {
    const CTestApplication application(TestResources());
    CValuesDialog dialog(DIALOG_VALUES);
    dialog.show();
    auto* button = dialog.Control<QPushButton>(IDC_MORE);
    QDialog question;
    QObject::connect(button, &QPushButton::clicked, &question, &QDialog::accept);
    button->animateClick(); // as the key does
    question.exec();
    EXPECT_EQ(dialog.more, 0);
    button->click();
    EXPECT_EQ(dialog.more, 1);
}

TEST(Dialog, HasRoomForItsTexts) {
    ExpectSoundDialogs(TestResources());
}

TEST_P(DialogTest, ValuesComeAndGo) {
    CValuesDialog dialog(GetParam());
    Show(dialog);
    EXPECT_EQ(dialog.GetText(IDC_SECONDS), "30");
    EXPECT_TRUE(dialog.IsChecked(IDC_SECOND));
    EXPECT_EQ(dialog.GetText(IDC_COMMENT), "one\ntwo");
    EXPECT_EQ(dialog.changes, 0) << "what the dialog shows is no change by the user";

    dialog.SetText(IDC_NAME, "Cu");
    dialog.SetText(IDC_SECONDS, " 45 ");
    dialog.SetText(IDC_VOLTAGE, "12.5");
    dialog.SetChecked(IDC_AUTOMATIC, false);
    dialog.SetChecked(IDC_FIRST, true);
    dialog.SetText(IDC_CHOICE, "a");
    ASSERT_TRUE(dialog.UpdateData());
    EXPECT_EQ(dialog.name, "Cu");
    EXPECT_EQ(dialog.seconds, 45);
    EXPECT_EQ(dialog.voltage, 12.5);
    EXPECT_FALSE(dialog.automatic);
    EXPECT_EQ(dialog.choice, 0);
    EXPECT_EQ(dialog.row, 0);

    QTest::keyClicks(dialog.Control(IDC_NAME), QStringLiteral("x"));
    QTest::keyClicks(dialog.Control(IDC_COMMENT), QStringLiteral("y"));
    EXPECT_EQ(dialog.changes, 2);

    dialog.SetText(IDC_CHOICE, "c");
    EXPECT_EQ(dialog.GetText(IDC_CHOICE), "") << "no row has this text";
}

TEST_P(DialogTest, TheFirstWrongFieldStopsAndKeepsTheUserThere) {
    static constexpr struct {
        int id;
        const char* text;
        int message;
    } CASES[] = {
        {IDC_SECONDS, "", IDS_NEED_WHOLE_NUMBER},
        {IDC_SECONDS, "1.5", IDS_NEED_WHOLE_NUMBER},
        {IDC_SECONDS, "0", IDS_NEED_WHOLE_NUMBER_IN_RANGE},
        {IDC_SECONDS, "301", IDS_NEED_WHOLE_NUMBER_IN_RANGE},
        {IDC_SECONDS, "99999999999", IDS_NEED_WHOLE_NUMBER_IN_RANGE},
        {IDC_VOLTAGE, "nan", IDS_NEED_NUMBER},
        {IDC_VOLTAGE, "x", IDS_NEED_NUMBER},
        {IDC_VOLTAGE, "50.001", IDS_NEED_NUMBER_IN_RANGE},
        {IDC_VOLTAGE, "-4", IDS_NEED_NUMBER_IN_RANGE},
    };
    for (const auto& row : CASES) {
        CValuesDialog dialog(GetParam());
        Show(dialog);
        dialog.SetText(IDC_VOLTAGE, "1e9"); // also wrong, but later or overwritten
        dialog.SetText(IDC_COMMENT, "changed");
        dialog.SetText(row.id, row.text);
        m_application.Questions().told.clear();

        QTest::keyClick(dialog.Control(IDC_NAME), Qt::Key_Return);
        EXPECT_TRUE(dialog.isVisible());
        ASSERT_EQ(m_application.Questions().told.size(), 1u) << row.text;
        EXPECT_EQ(m_application.Questions().told[0].text, row.message) << row.text;
        EXPECT_EQ(QApplication::focusWidget(), dialog.Control(row.id));
        EXPECT_EQ(dialog.Control<QLineEdit>(row.id)->selectedText().toStdString(), row.text);
        EXPECT_EQ(dialog.comment, "one\ntwo");
    }
}

TEST_P(DialogTest, KeysReachTheRightControls) {
    CValuesDialog dialog(GetParam());
    Show(dialog);
    std::vector<int> order;
    for (int i = 0; i < 11; ++i) {
        order.push_back(QApplication::focusWidget()->objectName().toInt());
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
    }
    EXPECT_EQ(order, (std::vector<int>{IDC_NAME, IDC_SECONDS, IDC_VOLTAGE, IDC_AUTOMATIC, IDC_SECOND, IDC_OTHER,
                                       IDC_CHOICE, IDC_COMMENT, IDC_MORE, IDOK, IDCANCEL}));

    QTest::keyClick(&dialog, Qt::Key_S, Qt::AltModifier);
    EXPECT_EQ(QApplication::focusWidget(), dialog.Control(IDC_SECONDS));
    QTest::keyClick(&dialog, Qt::Key_M, Qt::AltModifier);
    EXPECT_TRUE(QTest::qWaitFor([&] { return dialog.more == 1; }));

    dialog.FocusOn(IDC_COMMENT, 1, 3);
    EXPECT_EQ(dialog.Control<QPlainTextEdit>(IDC_COMMENT)->textCursor().selectedText(), QStringLiteral("ne"));
    QTest::keyClick(dialog.Control(IDC_COMMENT), Qt::Key_Return);
    EXPECT_EQ(dialog.GetText(IDC_COMMENT), "o\n\ntwo") << "Enter belongs to a field of several lines";
    QTest::keyClick(dialog.Control(IDC_COMMENT), Qt::Key_Return, Qt::ControlModifier);
    EXPECT_EQ(dialog.result(), IDOK);
}

// So it is after each log-in.
TEST_P(DialogTest, AnEmptyClipboardPastesNothing) {
    CValuesDialog dialog(GetParam());
    Show(dialog);
    QGuiApplication::clipboard()->setMimeData(new QMimeData);
    for (const int id : {IDC_NAME, IDC_COMMENT})
        QTest::keySequence(dialog.Control(id), QKeySequence::Paste);
    EXPECT_EQ(dialog.GetText(IDC_COMMENT), "one\ntwo");
    QGuiApplication::clipboard()->setText(QStringLiteral("zero"));
    QTest::keySequence(dialog.Control(IDC_COMMENT), QKeySequence::Paste);
    EXPECT_EQ(dialog.GetText(IDC_COMMENT), "zeroone\ntwo");
}

TEST_P(DialogTest, TheWheelChangesOnlyWhatHasTheFocus) {
    CValuesDialog dialog(GetParam());
    Show(dialog);
    QWidget* box = dialog.Control(IDC_CHOICE);
    const auto turn = [&] {
        QWheelEvent event(box->rect().center(), box->mapToGlobal(box->rect().center()), {}, {0, 120}, Qt::NoButton,
                          Qt::NoModifier, Qt::NoScrollPhase, false);
        QSpontaneKeyEvent::setSpontaneous(&event); // else it would not move the focus in any case
        qApp->notify(box, &event);
    };
    turn();
    EXPECT_EQ(dialog.GetText(IDC_CHOICE), "b");
    EXPECT_TRUE(dialog.Control(IDC_NAME)->hasFocus());
    box->setFocus();
    turn();
    EXPECT_EQ(dialog.GetText(IDC_CHOICE), "a");
}

TEST_P(DialogTest, ARightClickOpensNoHelp) {
    CValuesDialog dialog(GetParam());
    Show(dialog);
    dialog.Control(IDC_AUTOMATIC)->setWhatsThis(QStringLiteral("Help"));
    QContextMenuEvent event(QContextMenuEvent::Mouse, {5, 5}, dialog.pos());
    QApplication::sendEvent(dialog.Control(IDC_AUTOMATIC), &event);
    EXPECT_FALSE(QApplication::activePopupWidget());
}

TEST_P(DialogTest, ButtonsAndKeysEndIt) {
    static constexpr struct {
        int focus;
        Qt::Key key;
        int result;
    } CASES[] = {
        {IDC_NAME, Qt::Key_Return, IDOK},     {IDC_NAME, Qt::Key_Escape, IDCANCEL},
        {IDCANCEL, Qt::Key_Return, IDCANCEL}, {IDC_AUTOMATIC, Qt::Key_Enter, IDOK},
        {IDC_CHOICE, Qt::Key_Return, IDOK},   {IDC_COMMENT, Qt::Key_Escape, IDCANCEL},
        {IDOK, Qt::Key_Space, IDOK},
    };
    for (const auto& row : CASES) {
        CValuesDialog dialog(GetParam());
        QTimer::singleShot(0, &dialog, [&] {
            ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
            dialog.Control(row.focus)->setFocus();
            QTest::keyClick(dialog.Control(row.focus), row.key);
        });
        EXPECT_EQ(dialog.DoModal(), row.result) << row.focus;
    }
}

// A dialog without a default button must not press whichever comes first.
TEST_P(DialogTest, EnterWithoutDefaultButtonDoesNothing) {
    class CPage : public CDialog {
      public:
        CPage() : CDialog(DIALOG_PAGE) {
            setWindowFlags(Qt::Dialog);
            OnCommand(IDC_PAGE_BUTTON, [this] { clicks++; });
        }
        int clicks = 0;
    } dialog;
    Show(dialog);
    QTest::keyClick(dialog.Control(IDC_PAGE_FIELD), Qt::Key_Return);
    EXPECT_EQ(dialog.clicks, 0);
    QTest::keyClick(dialog.Control(IDC_PAGE_FIELD), Qt::Key_Tab);
    QTest::keyClick(dialog.Control(IDC_PAGE_BUTTON), Qt::Key_Return);
    EXPECT_EQ(dialog.clicks, 1) << "but the button that has the focus";
    QTest::keyClick(dialog.Control(IDC_PAGE_BUTTON), Qt::Key_Tab);
    QTest::keyClick(dialog.Control(IDC_PAGE_FIELD), Qt::Key_Return);
    EXPECT_EQ(dialog.clicks, 1);
    EXPECT_TRUE(dialog.isVisible());
}

// Escape and Enter must not take a bar of the main window away.
TEST_P(DialogTest, APaneStaysWhereItIs) {
    QWidget window;
    auto* pane = new CDialog(DIALOG_PAGE, &window);
    auto* layout = new QVBoxLayout(&window);
    layout->addWidget(pane);
    Show(window);
    EXPECT_TRUE(pane->rect().contains(pane->Control(IDC_PAGE_FIELD)->geometry()));
    for (const Qt::Key key : {Qt::Key_Escape, Qt::Key_Return}) {
        QTest::keyClick(pane->Control(IDC_PAGE_FIELD), key);
        EXPECT_TRUE(pane->isVisible());
    }
}

TEST_P(DialogTest, AControlOfItsOwnTakesAPlace) {
    CValuesDialog dialog(GetParam());
    Show(dialog);
    const QPoint place = dialog.Control(IDC_SECONDS)->pos();
    auto* button = dialog.Place(IDC_SECONDS, new QPushButton);
    dialog.Place(IDC_MORE, new QPushButton); // still runs the command
    Show(dialog);
    EXPECT_EQ(dialog.Control(IDC_SECONDS), button);
    EXPECT_EQ(button->x(), place.x());
    QTest::keyClick(dialog.Control(IDC_NAME), Qt::Key_Tab);
    EXPECT_EQ(QApplication::focusWidget(), button);
    QTest::mouseClick(dialog.Control(IDC_MORE), Qt::LeftButton);
    EXPECT_EQ(dialog.more, 1);
}

TEST_P(DialogTest, ItsOwnMenusAndKeysRunItsCommands) {
    CValuesDialog dialog(GetParam());
    std::vector<int> ran;
    dialog.OnCommands(COMMAND_CUT, COMMAND_INSERT, [&](int id) { ran.push_back(id); });
    dialog.Commands().SetAccelerators(FRAME);
    Show(dialog);
    dialog.Control(IDC_AUTOMATIC)->setFocus();
    QTest::keyClick(dialog.Control(IDC_AUTOMATIC), Qt::Key_X, Qt::ControlModifier);
    QTimer::singleShot(0, &dialog, [] {
        auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
        ASSERT_TRUE(menu);
        EXPECT_EQ(menu->activeAction()->text(), QStringLiteral("Cu&t\tCtrl+X"));
        QTest::keyClick(menu, Qt::Key_Return);
    });
    dialog.Commands().ShowMenu(FRAME, 2, {}, COMMAND_CUT);
    EXPECT_EQ(ran, (std::vector<int>{COMMAND_CUT, COMMAND_CUT}));
}

INSTANTIATE_TEST_SUITE_P(BothKinds, DialogTest, testing::Values(DIALOG_VALUES, DIALOG_VALUES_BY_STRUCTURE));
