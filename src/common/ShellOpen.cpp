#include "common/ShellOpen.h"

#include "common/Paths.h"

#include <QCoreApplication>
#include <QFile>
#include <QProcess>

#include <unistd.h>

namespace {

// The desktop's launcher is started here because QDesktopServices does not look at its exit code. On a plain window
// manager it runs for as long as the program that it has started. Ending it leaves that program alone.
class CLauncher final : public QProcess {
  public:
    CLauncher() : QProcess(QCoreApplication::instance()) {
        setStandardInputFile(nullDevice());
        setProcessChannelMode(ForwardedChannels);
    }
    ~CLauncher() override {
        disconnect();
        close();
    }
};

} // namespace

void ShellOpen(const std::filesystem::path& document, const QObject& asker, TOpenFailure onFailure) {
    if (access(document.c_str(), R_OK) != 0)
        return onFailure(SystemError());

    auto* launcher = new CLauncher;
    const auto fail = [onFailure = std::move(onFailure)] {
        onFailure(TError{ERROR_OWN_TEXT, "No program is set up to open it."});
    };
    QObject::connect(launcher, &QProcess::finished, &asker, [fail](int exitCode, QProcess::ExitStatus status) {
        if (status == QProcess::NormalExit && exitCode != 0)
            fail();
    });
    QObject::connect(launcher, &QProcess::errorOccurred, &asker, [fail](QProcess::ProcessError error) {
        if (error == QProcess::FailedToStart)
            fail();
    });
    QObject::connect(launcher, &QProcess::stateChanged, launcher, [launcher](QProcess::ProcessState state) {
        if (state == QProcess::NotRunning)
            launcher->deleteLater();
    });
    launcher->start(QStringLiteral("xdg-open"), {QFile::decodeName(MakeAbsolutePath(document, "").c_str())});
}
