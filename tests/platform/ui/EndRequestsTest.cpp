#include "TestResources.h"

#include "support/TestApplication.h"

#include "platform/ui/Dialog.h"
#include "platform/ui/EndRequests.h"
#include "platform/ui/FrameWindow.h"

#include <QSignalSpy>
#include <QTest>

#include <thread>

TEST(EndRequests, ASignalInAnyThreadIsOneRequestFromTheEventLoop) {
    for (const int number : {SIGTERM, SIGINT, SIGHUP}) {
        const auto former = std::signal(number, SIG_DFL);
        {
            CEndRequests requests;
            QSignalSpy requested(&requests, &CEndRequests::EndRequested);
            std::thread([number] { std::raise(number); }).join();
            std::raise(number);
            EXPECT_EQ(requested.size(), 0);
            EXPECT_GT(alarm(CEndRequests::GRACE_SECONDS), 0u) << "a program that hangs must end too";
            EXPECT_TRUE(QTest::qWaitFor([&] { return !requested.isEmpty(); }));
            QCoreApplication::processEvents();
            EXPECT_EQ(requested.size(), 1);
        }
        EXPECT_EQ(alarm(0), 0u);
        EXPECT_EQ(std::signal(number, former), SIG_DFL);
    }
}

TEST(EndRequests, ASignalThatIsIgnoredStaysSo) {
    const auto former = std::signal(SIGHUP, SIG_IGN);
    const CEndRequests requests;
    EXPECT_EQ(std::signal(SIGHUP, former), SIG_IGN);
}

TEST(EndRequests, LoggingOutIsTheUsualClose) {
    const CTestApplication application(TestResources());
    struct CFrame : CFrameWindow {
        using CFrameWindow::CFrameWindow;
        bool OnClose() override { return agrees; }
        bool agrees = false;
    } frame(FRAME);
    frame.show();
    CEndRequests requests;
    QSignalSpy requested(&requests, &CEndRequests::EndRequested);
    EXPECT_FALSE(requests.OnLogOut(true));

    frame.agrees = true;
    CDialog dialog(DIALOG_VALUES, &frame);
    dialog.open();
    EXPECT_FALSE(requests.OnLogOut(true)) << "a dialog waits for its answer";
    EXPECT_TRUE(frame.isVisible());
    dialog.hide();
    EXPECT_TRUE(requests.OnLogOut(true));
    EXPECT_FALSE(frame.isVisible());
    EXPECT_EQ(requested.size(), 0);

    EXPECT_TRUE(requests.OnLogOut(false));
    EXPECT_EQ(requested.size(), 1) << "where no question may be asked, nothing may be lost either";
}
