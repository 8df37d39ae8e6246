#include "support/TestServices.h"

#include "platform/RecentFiles.h"
#include "refdata/SimulatedMeasurement.h"
#include "spectrum/SpectrumFile.h"

#include <QProcess>

#include <csignal>

namespace fs = std::filesystem;

// The program as users start it. What it has opened shows in its list of recent files.
class ProcessTest : public testing::Test {
  protected:
    ProcessTest() {
        (void)settings.DeleteSection("Regression");
        (void)settings.DeleteSection("Recent File List");
    }

    fs::path MakeFile(const fs::path& name) {
        fs::create_directories((root.Path() / name).parent_path());
        EXPECT_TRUE(SaveSpectrumFile(root.Path() / name, SimulateMeasurement(UsualTubeSetting(), "Fe 100")));
        return root.Path() / name;
    }

    std::unique_ptr<QProcess> Start(const std::vector<fs::path>& files) {
        auto process = std::make_unique<QProcess>();
        QStringList arguments;
        for (const fs::path& file : files)
            arguments += QString::fromStdString(file);
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        // Never an instrument that is attached to this computer.
        environment.insert(QStringLiteral("WYV_INSTRUMENT_PORT"), QString::fromStdString(root.Path() / "no port"));
        process->setProcessEnvironment(environment);
        // Tests that run in the background or under nohup ignore these, and the program would inherit that.
        process->setChildProcessModifier([] {
            for (const int number : {SIGINT, SIGHUP})
                std::signal(number, SIG_DFL);
        });
        process->setWorkingDirectory(QString::fromStdString(root.Path()));
        process->start(QString::fromStdString(ProgramFolder() / "Wyv"), arguments);
        return process;
    }

    // False when the program ends first.
    bool WaitUntilOpen(QProcess& program, const fs::path& file) {
        while (std::ranges::count(CRecentFiles(settings, 10).Paths(), file) == 0)
            if (program.waitForFinished(10) || program.state() == QProcess::NotRunning)
                return false;
        return true;
    }

    static bool EndsWell(QProcess& program) {
        return program.waitForFinished(-1) && program.exitStatus() == QProcess::NormalExit && program.exitCode() == 0;
    }

    CTemporaryDataRoot root;
    CSettings settings;
};

TEST_F(ProcessTest, ASecondStartOpensItsFilesInTheFirstAndAKilledProgramBlocksNoStart) {
    const fs::path own = MakeFile("own.wyv"), absolute = MakeFile("a|b/x.wyv"), relative = MakeFile("y.wyv");
    const auto first = Start({own});
    ASSERT_TRUE(WaitUntilOpen(*first, own));
    EXPECT_TRUE(EndsWell(*Start({absolute, "y.wyv"})));
    ASSERT_TRUE(WaitUntilOpen(*first, relative));
    EXPECT_EQ(CRecentFiles(settings, 10).Paths(), (std::vector{relative, absolute, own}));

    first->kill();
    first->waitForFinished(-1);
    const fs::path later = MakeFile("later.wyv"), last = MakeFile("last.wyv");
    const auto next = Start({later});
    ASSERT_TRUE(WaitUntilOpen(*next, later));
    EXPECT_TRUE(EndsWell(*Start({last})));
    EXPECT_TRUE(WaitUntilOpen(*next, last));
    next->kill();
    next->waitForFinished(-1);
}

TEST_F(ProcessTest, ASignalEndsItInOrderEvenWhileAMessageIsShown) {
    for (const int number : {SIGTERM, SIGINT, SIGHUP}) {
        ASSERT_TRUE(settings.DeleteSection("Regression"));
        const fs::path file = MakeFile(std::to_string(number) + ".wyv");
        const auto program = number == SIGTERM ? Start({file, "gone.wyv"}) : Start({file});
        ASSERT_TRUE(WaitUntilOpen(*program, file));
        kill(static_cast<pid_t>(program->processId()), number);
        EXPECT_TRUE(EndsWell(*program)) << number;
        EXPECT_TRUE(settings.HasValue("Regression", "Active Product Name")) << number;
    }
}
