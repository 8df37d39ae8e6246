#include "TestResources.h"

#include "support/TestApplication.h"

#include "platform/ui/WindowPlacement.h"

#include <QGuiApplication>
#include <QScreen>
#include <QWidget>

#include <limits>

class WindowPlacement : public testing::Test {
  protected:
    WindowPlacement() {
        m_window.resize(200, 100);
        m_window.move(50, 60);
    }

    CTestApplication m_application{TestResources()};
    QWidget m_window;
};

TEST_F(WindowPlacement, ComesBackInTheNextRun) {
    SaveWindowPosition(m_window, "Properties", "Voltages");
    SaveWindowRect(m_window, "Camera", RectNames("Window"));
    m_window.setGeometry(10, 10, 300, 300);
    EXPECT_TRUE(RestoreWindowPosition(m_window, "Properties", "Voltages"));
    EXPECT_EQ(m_window.geometry(), QRect(50, 60, 300, 300));
    EXPECT_TRUE(RestoreWindowRect(m_window, "Camera", RectNames("Window")));
    EXPECT_EQ(m_window.geometry(), QRect(50, 60, 200, 100));

    ClearWindowPosition("Properties", "Voltages");
    EXPECT_FALSE(RestoreWindowPosition(m_window, "Properties", "Voltages"));
    EXPECT_TRUE(RestoreWindowPosition(m_window, "Properties", "Voltages", QPoint(5, 6)));
    EXPECT_EQ(m_window.pos(), QPoint(5, 6));
}

TEST_F(WindowPlacement, NeverIsWhereNobodySeesIt) {
    const QRect screen = QGuiApplication::primaryScreen()->geometry();
    constexpr int LOWEST = std::numeric_limits<int>::min();
    constexpr int HIGHEST = std::numeric_limits<int>::max();
    const struct {
        int x;
        int width;
        bool isGood;
    } cases[] = {
        {screen.right() - 50, 200, true},
        {screen.right() - 5, 200, false},
        {-190, 200, false},
        {-100, 200, true},
        {0, 0, false},
        {0, -5, false},
        {0, 5, false},
        {HIGHEST, HIGHEST, false},
        {LOWEST, LOWEST, false},
        {LOWEST, HIGHEST, false},
    };
    for (const auto& row : cases) {
        CSettings& settings = m_application.Settings();
        (void)settings.SetInt("Camera", "Window PosX", row.x);
        (void)settings.SetInt("Camera", "Window PosY", 10);
        (void)settings.SetInt("Camera", "Window Width", row.width);
        (void)settings.SetInt("Camera", "Window Height", 100);
        const QRect before = m_window.geometry();
        EXPECT_EQ(RestoreWindowRect(m_window, "Camera", RectNames("Window")), row.isGood) << row.x << " " << row.width;
        EXPECT_EQ(m_window.geometry() == before, !row.isGood);
        EXPECT_TRUE(screen.contains(m_window.geometry()));
    }
}

TEST_F(WindowPlacement, AWindowFromALargerScreenFitsThisOne) {
    const QRect screen = QGuiApplication::primaryScreen()->availableGeometry();
    m_window.setGeometry(60, 50, screen.width() + 434, screen.height() + 212);
    SaveWindowRect(m_window, "Camera", RectNames("Window"));
    EXPECT_TRUE(RestoreWindowRect(m_window, "Camera", RectNames("Window")));
    EXPECT_TRUE(screen.contains(m_window.geometry()));
    EXPECT_EQ(m_window.width(), screen.width());
    EXPECT_GT(m_window.geometry().top(), screen.top()) << "its title needs room too";

    m_window.setGeometry(screen.right() - 100, screen.bottom() - 100, 300, 300);
    SaveWindowPosition(m_window, "Properties", "Voltages");
    EXPECT_TRUE(RestoreWindowPosition(m_window, "Properties", "Voltages"));
    EXPECT_TRUE(screen.contains(m_window.geometry()));
    EXPECT_EQ(m_window.size(), QSize(300, 300));
}

TEST_F(WindowPlacement, AWindowMovesClearOfTheOthers) {
    QWidget camera;
    camera.setGeometry(40, 50, 300, 200);
    camera.show();
    m_window.show();
    MoveClearOfOthers(m_window);
    EXPECT_FALSE(m_window.frameGeometry().intersects(camera.frameGeometry()));
    const QPoint place = m_window.pos();
    MoveClearOfOthers(m_window);
    EXPECT_EQ(m_window.pos(), place) << "it has room here";
    MoveClearOfOthers(m_window, {200, 600}); // it may grow
    EXPECT_GE(m_window.x(), camera.frameGeometry().right());
}
