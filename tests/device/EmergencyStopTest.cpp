#include "DeviceRig.h"

#include "device/EmergencyStop.h"
#include "simulator/SimulatedInstrument.h"
#include "support/Process.h"

#include <csignal>

#include <sys/resource.h>

using CEmergencyStop = CDeviceTest;

// The simulator's own process, behind a real port, outlives the program.
TEST_F(CEmergencyStop, AProgramThatDiesLeavesTheTubeOff) {
    const struct {
        const char* name;
        void (*die)(CUsbDevice& device);
        int signal; // with which the process must end; 0: any way
        bool isOff;
    } cases[] = {
        {"terminated", [](CUsbDevice&) { raise(SIGTERM); }, SIGTERM, true},
        {"hung up", [](CUsbDevice&) { raise(SIGHUP); }, SIGHUP, true},
        {"aborted", [](CUsbDevice&) { std::abort(); }, SIGABRT, true},
        {"crashed", [](CUsbDevice&) { raise(SIGSEGV); }, 0, true},
        {"started again by another thread",
         [](CUsbDevice& device) {
             EmergencyStop();
             device.StartAcquisition();
             raise(SIGKILL);
         },
         SIGKILL, true},
        // This one is for the tube's guard. Here there is none, so the next connection stops the tube.
        {"killed", [](CUsbDevice&) { raise(SIGKILL); }, SIGKILL, false},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.name);
        CSimulatedInstrument instrument;
        const int status = RunInProcess([&] {
            const rlimit noCoreFile{};
            setrlimit(RLIMIT_CORE, &noCoreFile);
            close(STDERR_FILENO);
            signal(SIGHUP, SIG_DFL);
            InstallEmergencyStop();
            CSerialPortOpener ports;
            CUsbDevice device(ports, {instrument.Port(), "BRIDGE"}, Settings(), m_tubes);
            if (!device.Initialize() || !device.StartAcquisition())
                return true;
            row.die(device);
            return true;
        });
        EXPECT_NE(status, 0);
        EXPECT_TRUE(row.signal == 0 || (WIFSIGNALED(status) && WTERMSIG(status) == row.signal)) << status;
        EXPECT_EQ(instrument.IsTubeOn(), !row.isOff);

        ASSERT_TRUE(instrument.Control("plug"));
        CSerialPortOpener ports;
        EXPECT_TRUE(CUsbDevice(ports, {instrument.Port(), "BRIDGE"}, Settings(), m_tubes).Initialize());
        EXPECT_FALSE(instrument.IsTubeOn());
    }
}
