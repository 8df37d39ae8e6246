#pragma once

#include "support/Fixture.h"

#include <QApplication>
#include <QFont>
#include <QPalette>
#include <gtest/gtest.h>

#include <clocale>
#include <cstdlib>
#include <fstream>
#include <optional>
#include <vector>

// While one exists, defects that the program reports (platform/Defects.h) are collected instead of failing the test.
class CExpectedDefects {
  public:
    CExpectedDefects() { m_current = this; }
    ~CExpectedDefects() { m_current = nullptr; }
    CExpectedDefects(const CExpectedDefects&) = delete;
    CExpectedDefects& operator=(const CExpectedDefects&) = delete;

    std::vector<std::string> reported;

    static void OnMessage(QtMsgType type, const QMessageLogContext& context, const QString& text) {
        if (text.startsWith(QLatin1String("This plugin does not support")))
            return; // the screen of the tests says so for every window
        if (!context.category || std::string_view(context.category) != "defect")
            std::fprintf(stderr, "%s\n", qPrintable(qFormatLogMessage(type, context, text)));
        else if (m_current)
            m_current->reported.push_back(text.toStdString());
        else
            ADD_FAILURE() << text.toStdString();
    }

  private:
    static inline CExpectedDefects* m_current = nullptr;
};

// The surroundings of a test or bench program. It gets a home of its own, so that nothing is read from or written to
// the user's settings and data, and its windows appear on no real screen: the one that they see has 1366 x 768 pixels.
// WYV_DARK=1 gives them a dark palette, WYV_POINTS=14 that size of font, QT_SCALE_FACTOR=2 that scale.
class CTestProcess {
  public:
    CTestProcess(int& argc, char** argv) {
        for (const char* name : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_RUNTIME_DIR",
                                 "TMPDIR", "WYV_DATA_ROOT"})
            setenv(name, m_home.Path().c_str(), 1);
        setenv("DBUS_SYSTEM_BUS_ADDRESS", ("unix:path=" + (m_home / "no bus").string()).c_str(), 1);
        ChooseScreen();
        setenv("LC_ALL", "C.UTF-8", 1);
        m_application.emplace(argc, argv);
        std::setlocale(LC_NUMERIC, "C");
        qInstallMessageHandler(CExpectedDefects::OnMessage);
        if (qEnvironmentVariableIntValue("WYV_DARK"))
            QApplication::setPalette(DarkPalette());
        if (const int points = qEnvironmentVariableIntValue("WYV_POINTS"))
            QApplication::setFont(QFont(QApplication::font().family(), points));
    }

  private:
    void ChooseScreen() const {
        const char* platform = std::getenv("QT_QPA_PLATFORM");
        if (platform && std::string_view(platform) != "offscreen")
            return;
        const int scale = std::max(1, qEnvironmentVariableIntValue("QT_SCALE_FACTOR"));
        const std::string file = m_home / "screen.json";
        std::ofstream(file) << R"({"screens": [{"name": "Test", "logicalDpi": 96, "logicalBaseDpi": 96, "dpr": 1, )"
                            << R"("width": )" << 1366 * scale << R"(, "height": )" << 768 * scale << "}]}";
        setenv("QT_QPA_PLATFORM", ("offscreen:configfile=" + file).c_str(), 1);
    }

    static QPalette DarkPalette() {
        QPalette palette(QColor(0x3c, 0x3f, 0x44), QColor(0x31, 0x34, 0x38));
        palette.setColor(QPalette::Base, QColor(0x23, 0x26, 0x29));
        palette.setColor(QPalette::AlternateBase, QColor(0x2b, 0x2e, 0x32));
        palette.setColor(QPalette::Highlight, QColor(0x2f, 0x7f, 0xc1));
        palette.setColor(QPalette::HighlightedText, Qt::white);
        palette.setColor(QPalette::PlaceholderText, Qt::gray);
        palette.setColor(QPalette::Link, QColor(0x6c, 0xb4, 0xee));
        for (const QPalette::ColorRole role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText})
            palette.setColor(QPalette::Disabled, role, Qt::gray);
        return palette;
    }

    CTemporaryFolder m_home;
    std::optional<QApplication> m_application; // made when the environment is set
};
