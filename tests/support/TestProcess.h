#pragma once

#include "support/Fixture.h"

#include <QApplication>

#include <clocale>
#include <cstdlib>
#include <optional>

// The surroundings of a test or bench program. It gets a home of its own, so that nothing is read from or written to
// the user's settings and data, and its windows appear on no screen.
class CTestProcess {
  public:
    CTestProcess(int& argc, char** argv) {
        for (const char* name :
             {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_RUNTIME_DIR", "WYV_DATA_ROOT"})
            setenv(name, m_home.Path().c_str(), 1);
        setenv("QT_QPA_PLATFORM", "offscreen", 0);
        setenv("LC_ALL", "C.UTF-8", 1);
        m_application.emplace(argc, argv);
        std::setlocale(LC_NUMERIC, "C");
    }

  private:
    CTemporaryFolder m_home;
    std::optional<QApplication> m_application; // made when the environment is set
};
