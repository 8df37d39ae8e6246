#pragma once

#include "support/Fixture.h"

#include <QCoreApplication>
#include <QProcess>

#include <fstream>

// While it exists, it takes the place of the desktop's programs that show documents and folders (common/ShellOpen.h).
class CTestDesktop {
  public:
    enum class EPrograms { ForEverything, None };

    explicit CTestDesktop(EPrograms programs = EPrograms::ForEverything) : m_formerPath(qgetenv("PATH")) {
        const std::filesystem::path launcher = m_folder / "xdg-open";
        std::ofstream(launcher) << "#!/bin/sh\n"
                                << (programs == EPrograms::None ? "exit 3\n" : "printf %s \"$1\" >\"$0.last\"\n");
        std::filesystem::permissions(launcher, std::filesystem::perms::owner_all);
        qputenv("PATH", QByteArray(m_folder.Path().c_str()) + ':' + m_formerPath);
    }
    ~CTestDesktop() { qputenv("PATH", m_formerPath); }
    CTestDesktop(const CTestDesktop&) = delete;
    CTestDesktop& operator=(const CTestDesktop&) = delete;

    // Returns when the program has heard how each of its requests has ended.
    void Settle() const {
        for (QProcess* launcher : qApp->findChildren<QProcess*>(Qt::FindDirectChildrenOnly))
            launcher->waitForFinished(-1);
    }

    // Empty when nothing was opened.
    std::filesystem::path LastOpened() const {
        Settle();
        std::ifstream last(m_folder / "xdg-open.last");
        return std::string(std::istreambuf_iterator<char>(last), {});
    }

    // The same, and it is forgotten.
    std::filesystem::path TakeLastOpened() {
        const std::filesystem::path opened = LastOpened();
        std::filesystem::remove(m_folder / "xdg-open.last");
        return opened;
    }

  private:
    CTemporaryFolder m_folder;
    QByteArray m_formerPath;
};
