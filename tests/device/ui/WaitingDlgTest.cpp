#include "device/ui/WaitingDlg.h"

#include <QAction>
#include <QDialog>
#include <QPushButton>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>
#include <gtest/gtest.h>

static void Later(const std::function<void()>& work) {
    QTimer::singleShot(0, work);
}

TEST(WaitingDlg, DropsInputButForADialogThatOpensMeanwhile) {
    QPushButton start;
    QAction command;
    command.setShortcut(Qt::Key_F5);
    start.addAction(&command);
    start.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&start));
    const QSignalSpy clicks(&start, &QPushButton::clicked);
    const QSignalSpy keys(&command, &QAction::triggered);
    const auto tryAll = [&] {
        QTest::mouseClick(start.windowHandle(), Qt::LeftButton);
        QTest::keyClick(start.windowHandle(), Qt::Key_F5);
        QTest::keyClick(start.windowHandle(), Qt::Key_Escape);
    };

    CWaitingDlg wait;
    bool isEnded = false;
    Later([&] {
        tryAll();
        wait.Run();
        QDialog box;
        Later([&] {
            QTest::keyClick(box.windowHandle(), Qt::Key_Escape);
            EXPECT_FALSE(box.isVisible());
            box.reject();
        });
        box.exec();
        Later([&] {
            isEnded = true;
            wait.End();
        });
    });
    wait.Run();
    EXPECT_TRUE(isEnded);
    QCoreApplication::processEvents();
    EXPECT_EQ(clicks.count() + keys.count(), 0);

    start.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&start));
    tryAll();
    EXPECT_EQ(clicks.count(), 1);
    EXPECT_EQ(keys.count(), 1);
}

TEST(WaitingDlg, ANewWaitMayBeginWhereTheLastOneEnds) {
    CWaitingDlg wait;
    std::string order;
    wait.End();
    Later([&] {
        wait.End();
        Later([&] {
            order += "ended ";
            wait.End();
        });
        wait.Run();
        order += "inner ";
    });
    wait.Run();
    EXPECT_EQ(order, "ended inner ");
}
