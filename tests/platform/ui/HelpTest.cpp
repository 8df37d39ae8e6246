#include "TestResources.h"

#include "support/TestApplication.h"

#include "platform/Files.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/FrameWindow.h"

#include <QAction>
#include <QTest>
#include <QTextBrowser>

namespace {

class HelpTest : public testing::Test {
  protected:
    void Write(const std::string& name, std::string_view text) {
        ASSERT_TRUE(ReplaceWholeFile(m_application.Folder() / name, text).IsOk());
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

} // namespace

TEST_F(HelpTest, ControlsAndCommandsHaveTheirTexts) {
    const CDialog dialog(DIALOG_VALUES);
    EXPECT_EQ(dialog.Control(IDC_NAME)->whatsThis().toStdString(), "The name of the sample.");
    EXPECT_EQ(dialog.Control(IDC_SECONDS)->whatsThis(), QString());
    CFrameWindow frame(FRAME);
    EXPECT_EQ(frame.Commands().Action(COMMAND_CUT)->whatsThis(), QStringLiteral("Cuts."));
}

TEST_F(HelpTest, F1ShowsTheTopicOfTheDialog) {
    CFrameWindow frame(FRAME);
    EXPECT_FALSE(frame.Commands().State(ID_HELP_CONTENTS).enabled) << "there is no help";
    Write("first.html", "<title>First</title><p>one</p>");
    Write("values.html", "<title>Values</title><p>two</p>");
    Application().Help().SetFolder(m_application.Folder().Path());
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
