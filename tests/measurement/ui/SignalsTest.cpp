#include "support/Process.h"
#include "support/TestServices.h"

#include "common/Paths.h"
#include "simulator/SimulatedInstrument.h"

#include <csignal>

#include <sys/prctl.h>
#include <sys/resource.h>

// The real program and the simulator, each in a process of its own.
TEST(MeasuringProgram, SwitchesTheTubeOffWhenItIsTerminatedAndWhenItCrashes) {
    static constexpr uintmax_t SEVERAL_SPECTRA = 200'000; // bytes in the simulator's log
    const rlimit noCoreFiles{};
    setrlimit(RLIMIT_CORE, &noCoreFiles);
    prctl(PR_SET_CHILD_SUBREAPER, 1); // the guard becomes a child of this process when its program has gone
    for (const int number : {SIGTERM, SIGSEGV}) {
        SCOPED_TRACE(strsignal(number));
        const CTemporaryDataRoot root;
        const std::filesystem::path log = root.Path() / "frames";
        CSimulatedInstrument simulator({"--log", log.c_str()});

        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(QStringLiteral("WYV_INSTRUMENT_PORT"), QString::fromStdString(simulator.Port()));
        // Else the second program would begin with a message about what the first has kept.
        environment.insert(QStringLiteral("XDG_CONFIG_HOME"), QString::fromStdString(root.Path()));
        environment.insert(QStringLiteral("LD_PRELOAD"), QStringLiteral(KEY_PRESSER));
        environment.insert(QStringLiteral("PRESSED_KEY"), QStringLiteral("F5"));
        // The sanitizer would refuse that library, and take the crash for its own.
        environment.insert(QStringLiteral("ASAN_OPTIONS"), QStringLiteral("verify_asan_link_order=0:handle_segv=0"));
        environment.insert(QStringLiteral("TSAN_OPTIONS"), QStringLiteral("handle_segv=0"));
        QProcess program;
        program.setProcessEnvironment(environment);
        program.start(QString::fromStdString(ProgramFolder() / "Wyv"), {});
        while (!simulator.IsTubeOn() || std::filesystem::file_size(log) < SEVERAL_SPECTRA)
            ASSERT_FALSE(program.waitForFinished(10) || program.state() == QProcess::NotRunning);

        kill(static_cast<pid_t>(program.processId()), number);
        ASSERT_TRUE(program.waitForFinished(-1));
        EXPECT_FALSE(simulator.IsTubeOn());
        // If the simulator went first, the guard would show a message that nobody closes.
        while (const pid_t guard = FindChild(getpid(), "tube guard"))
            waitpid(guard, nullptr, 0);
        EXPECT_EQ(program.exitStatus(), number == SIGTERM ? QProcess::NormalExit : QProcess::CrashExit);
        if (number == SIGTERM) {
            EXPECT_FALSE(simulator.IsShutterOpen());
            EXPECT_EQ(ListFiles(root.Path() / "Replaced", "*.wyv").size(), 1u);
        }
    }
}
