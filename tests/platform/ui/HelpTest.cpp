#include "TestResources.h"

#include "support/TestApplication.h"

#include "platform/Files.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/FrameWindow.h"
#include "platform/ui/WindowQuestions.h"

#include <QAction>
#include <QPointer>
#include <QTest>
#include <QTextBrowser>
#include <QTimer>
#include <QTreeWidget>

using namespace std::chrono_literals;

namespace {

class HelpTest : public testing::Test {
  protected:
    void Write(const std::string& name, std::string_view text) {
        ASSERT_TRUE(ReplaceWholeFile(m_application.Folder() / name, text).IsOk());
    }

    void InstallHelp() {
        Write("contents.txt", "Start\n    first\n    lost\n\nMore\n    values\n    aside\n");
        Write("first.html", "<title>First</title><p><a href='aside.html'>one</a></p>");
        Write("values.html", "<title>Values</title><p>two</p>");
        Write("aside.html", "<title>Aside</title><p>three</p>");
        Application().Help().SetFolder(m_application.Folder().Path());
    }

    CTestApplication m_application{TestResources()};
};

// The text that the help window shows; empty without one.
std::string ShownHelp() {
    for (const QWidget* window : QApplication::topLevelWidgets())
        if (const auto* page = window->findChild<QTextBrowser*>(); page && page->isVisible())
            return page->toPlainText().toStdString();
    return {};
}

std::string RowsOf(QTreeWidget& list) {
    QStringList rows;
    for (QTreeWidgetItemIterator row(&list); *row; ++row)
        rows << ((*row)->parent() ? QStringLiteral("-") : QString()) + (*row)->text(0);
    return rows.join(u' ').toStdString();
}

} // namespace

TEST_F(HelpTest, ControlsAndCommandsHaveTheirTexts) {
    const CDialog dialog(DIALOG_VALUES);
    EXPECT_EQ(dialog.Control(IDC_NAME)->whatsThis().toStdString(), "The name of the sample.");
    EXPECT_EQ(dialog.Control(IDC_SECONDS)->whatsThis(), QString());
    CFrameWindow frame(FRAME);
    EXPECT_EQ(frame.Commands().Action(COMMAND_CUT)->whatsThis(), QStringLiteral("Cuts what is selected"));
}

TEST_F(HelpTest, F1ShowsTheTopicOfTheDialog) {
    CFrameWindow frame(FRAME);
    EXPECT_FALSE(frame.Commands().State(ID_HELP_CONTENTS).enabled) << "there is no help";
    InstallHelp();
    EXPECT_TRUE(frame.Commands().State(ID_HELP_CONTENTS).enabled);

    CDialog dialog(DIALOG_VALUES);
    dialog.setModal(true);
    dialog.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    QTest::keyClick(dialog.Control(IDC_NAME), Qt::Key_F1);
    EXPECT_EQ(ShownHelp(), "two");
    ASSERT_TRUE(QTest::qWaitFor([&] { return QApplication::activeWindow() != &dialog; }));
    QTest::keyClick(QApplication::activeWindow()->findChild<QTextBrowser*>(), Qt::Key_Escape);
    EXPECT_EQ(ShownHelp(), "");
    EXPECT_TRUE(dialog.isVisible());
}

TEST_F(HelpTest, CanBeUsedWhileDialogsComeAndGo) {
    InstallHelp();
    CFrameWindow frame(FRAME);
    frame.show();
    CDialog dialog(DIALOG_VALUES, &frame);
    dialog.setModal(true);
    dialog.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    Application().Help().ShowContents();
    ASSERT_TRUE(QTest::qWaitFor([&] { return QApplication::activeWindow() != &dialog; }));
    QWindow* help = QApplication::activeWindow()->windowHandle();
    {
        CDialog second(DIALOG_VALUES, &dialog);
        second.setModal(true);
        second.show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&second));
    }
    QTest::keyClick(help, Qt::Key_Escape);
    EXPECT_EQ(ShownHelp(), "");
}

TEST_F(HelpTest, CanBeClosedBesideAQuestionThatCameWhileItWasRead) {
    InstallHelp();
    CFrameWindow frame(FRAME);
    Application().SetMainWindow(&frame);
    frame.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&frame));
    Application().Help().ShowContents();
    ASSERT_TRUE(QTest::qWaitFor([&] { return QApplication::activeWindow() != &frame; }));
    const QPointer<QWidget> help = QApplication::activeWindow();

    CWindowQuestions questions;
    QTimer answer;
    answer.callOnTimeout([&] {
        if (help)
            help->close();
        else
            QTest::keyClick(QApplication::activeModalWidget(), Qt::Key_Escape);
    });
    answer.start(10ms);
    EXPECT_EQ(questions.Ask({IDS_APP_TITLE}, EButtons::OkCancel), EAnswer::Cancel);
    Application().SetMainWindow(nullptr);
}

TEST_F(HelpTest, ContentsAndIndexFollowThePage) {
    InstallHelp();
    Application().Help().ShowContents();
    ASSERT_TRUE(QTest::qWaitFor([] { return QApplication::activeWindow() != nullptr; }));
    QWidget* window = QApplication::activeWindow();
    auto& list = *window->findChild<QTreeWidget*>();
    auto* page = window->findChild<QTextBrowser*>();
    EXPECT_EQ(RowsOf(list), "Start -First More -Values -Aside");
    EXPECT_EQ(ShownHelp(), "one");

    QTest::keyClick(page, Qt::Key_Tab); // to the link
    QTest::keyClick(page, Qt::Key_Return);
    EXPECT_EQ(ShownHelp(), "three");
    EXPECT_EQ(list.currentItem()->text(0).toStdString(), "Aside");
    EXPECT_TRUE(list.currentItem()->parent()->isExpanded());
    QTest::keyClick(page, Qt::Key_Left, Qt::AltModifier);
    EXPECT_EQ(ShownHelp(), "one");
    EXPECT_EQ(window->windowTitle().toStdString(), "First");

    Application().Help().ShowIndex();
    EXPECT_EQ(RowsOf(list), "Aside First Values");
    list.setCurrentItem(list.topLevelItem(2));
    EXPECT_EQ(ShownHelp(), "two");
    window->close();
}
