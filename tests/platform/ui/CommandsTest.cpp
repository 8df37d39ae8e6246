#include "TestResources.h"

#include "support/TestApplication.h"
#include "support/TestProcess.h"

#include "platform/ui/FrameWindow.h"

#include <QAbstractEventDispatcher>
#include <QAction>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMenu>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QStatusBar>
#include <QTest>

namespace {

class CTestFrame : public CFrameWindow {
  public:
    CTestFrame() : CFrameWindow(FRAME), bar(AddToolBar(FRAME, "Bar")) {
        setCentralWidget(new QWidget);
        OnCommand(
            COMMAND_MARK, [this] { marked = !marked; },
            [this] {
                rules++;
                return TCommandState{.checked = marked};
            });
    }

    CCommandTarget view;
    CToolBarEx* bar;
    bool marked = false;
    int rules = 0;

  protected:
    CCommandTarget* ActiveView() const override { return const_cast<CCommandTarget*>(&view); }
};

class CommandsTest : public testing::Test {
  protected:
    CommandsTest() {
        m_frame.show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&m_frame));
    }

    CTestApplication m_application{TestResources()};
    CTestFrame m_frame;
    CCommandRouter& m_commands = m_frame.Commands();
};

} // namespace

TEST_F(CommandsTest, TheFirstThatKnowsACommandDecides) {
    std::vector<std::string> ran;
    bool isOpen = true;
    m_frame.view.OnCommand(
        COMMAND_CUT, [&] { ran.push_back("view"); }, [&] { return isOpen; });
    Application().OnCommand(COMMAND_CUT, [&] { ran.push_back("application"); });
    Application().OnCommands(COMMAND_DELETE, COMMAND_INSERT, [&](int id) { ran.push_back(std::to_string(id)); });

    EXPECT_TRUE(m_commands.Send(COMMAND_CUT));
    isOpen = false;
    EXPECT_FALSE(m_commands.Send(COMMAND_CUT)) << "disabled by the view, although the application knows it";
    EXPECT_TRUE(m_commands.Send(COMMAND_INSERT));
    EXPECT_FALSE(m_commands.Send(COMMAND_NOBODY));
    EXPECT_EQ(ran, (std::vector<std::string>{"view", std::to_string(COMMAND_INSERT)}));

    m_commands.Post(COMMAND_DELETE);
    EXPECT_EQ(ran.size(), 2u);
    QApplication::processEvents();
    EXPECT_EQ(ran.back(), std::to_string(COMMAND_DELETE));
}

TEST_F(CommandsTest, MenusAskTheRulesBeforeTheyOpen) {
    QMenu* edit = FindMenuContainingCommand(*m_frame.menuBar(), COMMAND_NOBODY);
    ASSERT_TRUE(edit);
    QMenu* more = FindMenuContainingCommand(*m_frame.menuBar(), COMMAND_MARK);
    ASSERT_TRUE(more);
    EXPECT_EQ(edit->menuAction()->text(), QStringLiteral("&Edit")) << "the pop-up within a pop-up";

    m_frame.marked = true;
    more->popup({});
    EXPECT_TRUE(m_commands.Action(COMMAND_MARK)->isChecked());
    more->close();
    EXPECT_FALSE(m_commands.Action(COMMAND_NOBODY)->isEnabled());
    EXPECT_FALSE(m_commands.Action(COMMAND_CUT)->isEnabled());
    m_frame.view.OnCommand(COMMAND_CUT, [] {});
    edit->popup({});
    EXPECT_TRUE(m_commands.Action(COMMAND_CUT)->isEnabled());
    edit->close();
}

// Whatever happens, the bars follow; then nothing runs until something happens again.
TEST_F(CommandsTest, RulesRunWhenIdleAndThenRest) {
    QEventLoop loop;
    QObject::connect(m_commands.Action(COMMAND_MARK), &QAction::toggled, &loop, &QEventLoop::quit);
    QTimer::singleShot(0, &m_frame, [this] { m_frame.marked = true; });
    QTimer::singleShot(10000, &loop, &QEventLoop::quit);
    loop.exec();
    EXPECT_TRUE(m_commands.Action(COMMAND_MARK)->isChecked());

    // The start of this wait and the repainting of the button are the last events.
    m_frame.rules = 0;
    QTimer::singleShot(500, &loop, &QEventLoop::quit);
    loop.exec();
    EXPECT_LE(m_frame.rules, 4);
}

TEST_F(CommandsTest, KeysReachCommandsButNotFromATextField) {
    std::vector<int> ran;
    m_frame.view.OnCommands(COMMAND_CUT, COMMAND_INSERT, [&](int id) { ran.push_back(id); });
    auto* list = new QListWidget(m_frame.centralWidget());
    auto* field = new QLineEdit(QStringLiteral("text"), m_frame.centralWidget());
    auto* lines = new QPlainTextEdit(QStringLiteral("text"), m_frame.centralWidget());
    auto* fixed = new QPlainTextEdit(QStringLiteral("text"), m_frame.centralWidget());
    fixed->setReadOnly(true);
    auto* box = new QComboBox(m_frame.centralWidget());
    box->setEditable(true);

    for (QWidget* focus : std::initializer_list<QWidget*>{list, field, lines, fixed, box}) {
        focus->show();
        focus->setFocus();
        ran.clear();
        QTest::keyClick(focus, Qt::Key_Insert);
        QTest::keyClick(focus, Qt::Key_Delete);
        QTest::keyClick(focus, Qt::Key_X, Qt::ControlModifier);
        if (focus == list)
            EXPECT_EQ(ran, (std::vector<int>{COMMAND_INSERT, COMMAND_DELETE, COMMAND_CUT}));
        else
            EXPECT_EQ(ran, std::vector<int>());
    }
    QTest::keyClick(field, Qt::Key_F3);
    EXPECT_TRUE(m_frame.marked) << "a key that no field needs";
}

TEST_F(CommandsTest, TextsAndPicturesComeByNumber) {
    const QAction* cut = m_commands.Action(COMMAND_CUT);
    EXPECT_EQ(cut->text(), QStringLiteral("Cu&t\tCtrl+X"));
    EXPECT_EQ(cut->statusTip(), QStringLiteral("Cuts what is selected"));
    EXPECT_EQ(cut->toolTip(), QStringLiteral("Cut (Ctrl+X)"));
    EXPECT_FALSE(cut->icon().isNull());

    EXPECT_EQ(m_frame.GetStatus(), "Ready");
    m_frame.SetStatus("Working");
    m_frame.view.OnCommand(COMMAND_CUT, [] {});
    const auto* pane = m_frame.statusBar()->findChild<QLabel*>();
    QTimer::singleShot(0, &m_frame, [pane] {
        QWidget* menu = QApplication::activePopupWidget();
        ASSERT_TRUE(menu);
        QTest::keyClick(menu, Qt::Key_Down);
        EXPECT_EQ(pane->text(), QStringLiteral("Cuts what is selected"));
        menu->close();
    });
    m_commands.ShowMenu(FRAME, 2, {});
    EXPECT_EQ(pane->text(), QStringLiteral("Working")) << "a prompt passes, the message stays";
}

TEST_F(CommandsTest, ControlsOfCommandsAreFound) {
    auto* box = new QLineEdit;
    m_frame.bar->Place(COMMAND_PLACE, box);
    QApplication::processEvents();
    EXPECT_EQ(m_frame.FindCommandControl(COMMAND_PLACE), box);
    EXPECT_TRUE(m_frame.FindCommandControl(COMMAND_CUT));
    EXPECT_EQ(m_frame.FindCommandControl(COMMAND_NOBODY), nullptr) << "only in a menu";
    m_frame.bar->hide();
    EXPECT_EQ(m_frame.FindCommandControl(COMMAND_CUT), nullptr);
}

TEST_F(CommandsTest, AnAddedTargetIsAskedUntilItIsDestroyed) {
    std::vector<std::string> ran;
    Application().OnCommand(COMMAND_CUT, [&] { ran.push_back("application"); });
    {
        CCommandTarget module;
        module.OnCommand(COMMAND_CUT, [&] { ran.push_back("module"); });
        m_frame.AddCommandTarget(module);
        m_commands.Send(COMMAND_CUT);
    }
    m_commands.Send(COMMAND_CUT);
    EXPECT_EQ(ran, (std::vector<std::string>{"module", "application"}));
}

TEST_F(CommandsTest, ASecondHandlerIsADefect) {
    CExpectedDefects defects;
    int ran = 0;
    CCommandTarget first;
    first.OnCommands(COMMAND_CUT, COMMAND_INSERT, [&] { ran++; });
    first.OnCommand(COMMAND_DELETE, [] {});
    first.OnCommands(COMMAND_CUT - 1, COMMAND_INSERT + 1, [] {});
    first.OnCommand(COMMAND_INSERT + 1, [] {});
    m_frame.AddCommandTarget(first);
    EXPECT_EQ(defects.reported.size(), 2u);

    CCommandTarget second;
    second.OnCommand(COMMAND_DELETE, [] {});
    second.OnCommand(COMMAND_MARK, [] {}); // the frame's own
    m_frame.AddCommandTarget(second);
    EXPECT_EQ(defects.reported.size(), 4u);
    m_commands.Send(COMMAND_DELETE);
    EXPECT_EQ(ran, 1) << "the first one stays";
}
