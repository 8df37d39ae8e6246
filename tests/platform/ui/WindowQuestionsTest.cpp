#include "TestResources.h"

#include "support/TestApplication.h"

#include "platform/ui/Dialog.h"
#include "platform/ui/WindowQuestions.h"

#include <QApplication>
#include <QDialogButtonBox>
#include <QMessageBox>
#include <QProxyStyle>
#include <QPushButton>
#include <QTest>
#include <QTimer>

#include <gtest/gtest-spi.h>

namespace {

// Looks at the next message box and presses the button at `index`, or Escape without one.
class CAnswer {
  public:
    explicit CAnswer(int index) {
        QTimer::singleShot(0, qApp, [this, index] {
            auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
            ASSERT_TRUE(box);
            text = box->text().toStdString();
            title = box->windowTitle().toStdString();
            if (index < 0)
                box->reject();
            else
                box->buttons()[index]->click();
        });
    }
    std::string text;
    std::string title;
};

} // namespace

TEST(WindowQuestions, GiveTheUsersAnswer) {
    const CTestApplication application(TestResources());
    CWindowQuestions questions;
    for (const auto& [standard, answer] : {std::pair{QMessageBox::Yes, EAnswer::Yes},
                                           {QMessageBox::No, EAnswer::No},
                                           {QMessageBox::Cancel, EAnswer::Cancel}}) {
        QTimer::singleShot(0, qApp, [standard = standard] {
            qobject_cast<QMessageBox*>(QApplication::activeModalWidget())->button(standard)->click();
        });
        EXPECT_EQ(questions.Ask({IDS_ASK_SAVE_CHANGES, {"a"}}, EButtons::YesNoCancel), answer);
    }
    const CAnswer escape(-1);
    EXPECT_EQ(questions.Ask({0, {"100 % <b>&amp;</b>"}}, EButtons::OkCancel), EAnswer::Cancel);
    EXPECT_EQ(escape.text, "100 % <b>&amp;</b>") << "a text is no markup";
    EXPECT_EQ(escape.title, "Test program");
}

// Some desktops put the buttons in another order.
TEST(WindowQuestions, EnterLosesNothingOnEveryDesktop) {
    struct CStyle : QProxyStyle {
        int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                      QStyleHintReturn* data) const override {
            return hint == SH_DialogButtonLayout ? QDialogButtonBox::GnomeLayout
                                                 : QProxyStyle::styleHint(hint, option, widget, data);
        }
    };
    const CTestApplication application(TestResources());
    const QString usual = QApplication::style()->name();
    QApplication::setStyle(new CStyle);
    CWindowQuestions questions;
    const auto pressEnter = [] {
        QTimer::singleShot(0, qApp, [] { QTest::keyClick(QApplication::activeModalWidget(), Qt::Key_Return); });
    };
    struct TCase {
        EButtons buttons;
        EAnswer usual;
        EAnswer harmless;
    };
    for (const auto& [buttons, usual, harmless] : {TCase{EButtons::OkCancel, EAnswer::Cancel, EAnswer::Ok},
                                                   {EButtons::YesNo, EAnswer::No, EAnswer::Yes},
                                                   {EButtons::YesNoCancel, EAnswer::Cancel, EAnswer::Yes},
                                                   {EButtons::RetryCancel, EAnswer::Cancel, EAnswer::Retry}}) {
        pressEnter();
        EXPECT_EQ(questions.Ask({0, {"Delete it?"}}, buttons), usual);
        pressEnter();
        EXPECT_EQ(questions.Ask(Harmless({0, {"Save it?"}}), buttons), harmless);
    }
    pressEnter();
    EXPECT_EQ(questions.Choose({0, {"?"}}, {IDS_APP_TITLE, IDS_IDLE_MESSAGE}), 1);
    QApplication::setStyle(usual);
}

TEST(WindowQuestions, TestsFindAnEnterThatLoses) {
    CScriptedQuestions questions;
    questions.answers = {{0, {EAnswer::No, EAnswer::No}}};
    EXPECT_FALSE(questions.Confirm({0, {"Delete it?"}}));
    EXPECT_NONFATAL_FAILURE((void)questions.Confirm(Harmless({0, {"Delete it?"}})), "Enter agrees to this");
}

TEST(WindowQuestions, OwnButtonsAnswerByTheirPlace) {
    const CTestApplication application(TestResources());
    CWindowQuestions questions;
    for (const auto& [press, answer] : {std::pair{0, 0}, {1, 1}, {-1, 2}}) {
        const CAnswer button(press);
        EXPECT_EQ(questions.Choose({0, {"?"}}, {IDS_APP_TITLE, IDS_IDLE_MESSAGE, IDS_NEED_WHOLE_NUMBER}), answer);
    }
}

TEST(WindowQuestions, WaitsNestAndStepAsideForAMessage) {
    const CTestApplication application(TestResources());
    CWindowQuestions questions;
    {
        const auto outer = questions.ShowWait();
        const auto inner = questions.ShowWait();
        CDialog dialog(DIALOG_VALUES);
        for (const auto& ask : std::initializer_list<std::function<void()>>{[&] {
                                                                                questions.Tell({0, {"Message"}});
                                                                            },
                                                                            [&] { dialog.DoModal(); }}) {
            QTimer::singleShot(0, qApp, [] {
                EXPECT_EQ(QApplication::overrideCursor()->shape(), Qt::ArrowCursor);
                QApplication::activeModalWidget()->close();
            });
            ask();
            EXPECT_EQ(QApplication::overrideCursor()->shape(), Qt::WaitCursor);
        }
    }
    EXPECT_EQ(QApplication::overrideCursor(), nullptr);
}
