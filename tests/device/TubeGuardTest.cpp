#include "DeviceRig.h"

#include "cmdlib/port/SerialPort.h"
#include "device/TubeGuard.h"
#include "simulator/SimulatedInstrument.h"
#include "support/Fixture.h"
#include "support/Process.h"

#include <csignal>
#include <fstream>

#include <sys/prctl.h>

// A program that measures until somebody ends it, and its guard. How the real one ends shows in tests/exits.
struct TGuarded {
    CSimulatedInstrument& instrument;
    pid_t program;
    pid_t guard;

    void Kill() const {
        kill(program, SIGKILL);
        waitpid(program, nullptr, 0);
    }
};

using CTubeGuardTest = CDeviceTest;

TEST_F(CTubeGuardTest, SwitchesOffWhenTheProgramCannotOrTellsTheUser) {
#ifdef __SANITIZE_THREAD__
    GTEST_SKIP() << "That sanitizer lets no forked program start a thread.";
#endif
    prctl(PR_SET_CHILD_SUBREAPER, 1); // the guard becomes a child of this process when its program has gone
    const struct {
        const char* name;
        std::initializer_list<const char*> options;
        void (*end)(const TGuarded& guarded);
        bool isOff;
        bool isUserTold;
    } cases[] = {
        {"killed", {}, [](auto& guarded) { guarded.Kill(); }, true, false},
        {"killed, with the instrument at its other rate",
         {"--rate", "921600"},
         [](auto& guarded) { guarded.Kill(); },
         true,
         false},
        {"killed, and the instrument, which has no status, only pretends to obey at first",
         {"--model", "old"},
         [](auto& guarded) {
             guarded.instrument.Control("spoil ignored 2 04");
             guarded.Kill();
         },
         true,
         false},
        {"killed after its cable was pulled",
         {},
         [](auto& guarded) {
             guarded.instrument.Control("unplug");
             guarded.Kill();
         },
         false,
         true},
        {"ended in order after its cable was pulled",
         {},
         [](auto& guarded) {
             guarded.instrument.Control("unplug");
             kill(guarded.program, SIGUSR1);
             waitpid(guarded.program, nullptr, 0);
         },
         false,
         false},
        {"killed while the instrument is silent, and started again at once",
         {},
         [](auto& guarded) {
             guarded.instrument.Control("spoil lost 20 any");
             guarded.Kill();
             while (!CSerialPort::Open(guarded.instrument.Port())) {
             }
             EXPECT_FALSE(guarded.instrument.IsTubeOn());
         },
         true,
         false},
        {"frozen at the end of the session",
         {},
         [](auto& guarded) {
             kill(guarded.program, SIGSTOP);
             kill(guarded.guard, SIGTERM);
             waitpid(guarded.program, nullptr, 0);
         },
         true,
         false},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.name);
        const CTemporaryFolder folder;
        CSimulatedInstrument instrument(row.options);
        const pid_t program = fork();
        if (program == 0) {
            std::signal(SIGUSR1, [](int) {});
            {
                const CTubeGuard guard([&] { std::ofstream(folder / "told") << "yes"; });
                CSerialPortOpener ports;
                std::ofstream(folder / "tubes") << "LOST\tSIM-lost\n";
                CTubeRecord tubes(folder / "tubes");
                CUsbDevice device(ports, {instrument.Port(), "BRIDGE"}, Settings(), tubes);
                if (device.Initialize() && device.StartAcquisition()) {
                    tubes.SetOn("LOST", "SIM-lost", CTubeGuard::NO_PORT); // it is back, and soon off
                    tubes.SetOff("LOST");
                    pause();
                }
            }
            _exit(EXIT_SUCCESS);
        }
        while (!instrument.IsTubeOn())
            ASSERT_EQ(waitpid(program, nullptr, WNOHANG), 0);

        const pid_t guard = AwaitChild(program, "tube guard");
        row.end({instrument, program, guard});
        waitpid(guard, nullptr, 0);
        EXPECT_EQ(instrument.IsTubeOn(), !row.isOff);
        while (const pid_t teller = FindChild(getpid(), "tube guard"))
            waitpid(teller, nullptr, 0);
        EXPECT_EQ(std::filesystem::exists(folder / "told"), row.isUserTold);
    }
}
