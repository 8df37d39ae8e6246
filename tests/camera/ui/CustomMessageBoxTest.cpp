#include "support/TestApplication.h"

#include "camera/ui/CustomMessageBox.h"

#include <QApplication>
#include <QMessageBox>
#include <QPushButton>
#include <QTest>
#include <QTimer>

// Runs the box, presses keys once it is open, and gives its answer.
static EAnswer AnswerAfter(TCustomMessageBoxParams params, const std::vector<Qt::Key>& keys) {
    params.message = {0, {"Is the mark in the middle?"}};
    QTimer::singleShot(0, [&keys] {
        const QPointer<QWidget> box = QApplication::activeModalWidget();
        for (const Qt::Key key : keys) {
            ASSERT_TRUE(box && box->isVisible()) << "closed before key " << key;
            QTest::keyClick(box, key);
        }
    });
    return RunCustomMessageBox(params);
}

TEST(CustomMessageBox, AnswersWithTheButtonsItWasGiven) {
    const CResourceLibrary resources;
    const CTestApplication application(resources);
    const std::vector<TMessageButton> yesNo = {{EAnswer::Yes}, {EAnswer::No, "&Again"}};
    const std::vector<TMessageButton> yesNoCancel = {{EAnswer::Yes}, {EAnswer::No}, {EAnswer::Cancel}};

    EXPECT_EQ(AnswerAfter({.buttons = yesNo, .defaultButton = 1}, {Qt::Key_Escape, Qt::Key_Return}), EAnswer::No);
    EXPECT_EQ(AnswerAfter({.buttons = yesNo, .defaultButton = 0}, {Qt::Key_Return}), EAnswer::Yes);
    EXPECT_EQ(AnswerAfter({.buttons = yesNoCancel}, {Qt::Key_Escape}), EAnswer::Cancel);
    EXPECT_EQ(AnswerAfter({.buttons = yesNoCancel}, {Qt::Key_Return}), EAnswer::Cancel);
    EXPECT_EQ(AnswerAfter({}, {Qt::Key_Escape}), EAnswer::Ok);
    EXPECT_EQ(RunCustomMessageBox({.buttons = {}}), EAnswer::Cancel);
}

TEST(CustomMessageBox, CountsDownToItsDefaultButton) {
    const CResourceLibrary resources;
    const CTestApplication application(resources);
    QString label;
    QTimer::singleShot(0, [&label] {
        label = qobject_cast<QMessageBox*>(QApplication::activeModalWidget())->defaultButton()->text();
    });
    EXPECT_EQ(RunCustomMessageBox(
                  {.buttons = {{EAnswer::Yes}, {EAnswer::Retry, "Repeat"}}, .defaultButton = 1, .countdown = 1}),
              EAnswer::Retry);
    EXPECT_EQ(label, QStringLiteral("Repeat (1)"));
}
