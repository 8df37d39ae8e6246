#include "Bench.h"

#include "device/ThreadDevice.h"
#include "simulator/SimulatedInstrument.h"
#include "support/Fixture.h"

using namespace std::chrono_literals;

// The simulator's process behind a real port.
struct TConnection {
    explicit TConnection(std::initializer_list<const char*> options) : instrument(options) {}

    std::unique_ptr<CThreadDevice> MakeDevice() {
        return std::make_unique<CThreadDevice>(0, 0, ports, TAttachedInstrument{instrument.Port(), "simulator"},
                                               settings, tubes);
    }

    CSimulatedInstrument instrument;
    CSerialPortOpener ports;
    CTemporaryFolder folder;
    CSettings settings{folder / "settings", CSettings::MAIN_ROOT};
    CTubeRecord tubes{folder / "tubes"};
    std::unique_ptr<CThreadDevice> device;
};

static TConnection& Connection() {
    return *Shared<std::optional<TConnection>>();
}

static void Attach(std::initializer_list<const char*> options) {
    Shared<std::optional<TConnection>>().emplace(options);
}

static void WaitUntil(const std::function<bool()>& condition) {
    while (!condition())
        std::this_thread::sleep_for(100us);
}

static const CBenchRow connected(
    "device: connected", [] { Attach({}); }, [] { Need(Connection().MakeDevice()->InitializeNow()); });

static const CBenchRow connectedFast(
    "device: connected at the second rate, 921600",
    [] {
        Attach({"--rate", "921600"});
    },
    [] { Need(Connection().MakeDevice()->InitializeNow()); });

static const CBenchRow silent(
    "device: silent port given up",
    [] {
        Attach({});
        Need(Connection().instrument.Control("power off"));
    },
    [] { Need(!Connection().MakeDevice()->InitializeNow()); });

// The request comes while a spectrum is being read.
static void BeginMeasuring() {
    std::unique_ptr<CThreadDevice>& device = Connection().device;
    device.reset();
    device = Connection().MakeDevice();
    Need(device->InitializeNow());
    device->SetStopRule(NO_STOP_RULE);
    device->RequestSetChannels({2048, 0, 2047});
    device->RequestStart(0ms);
    device->RequestStartPolling();
    WaitUntil([&] { return !device->IsIdle(); });
    std::this_thread::sleep_for(300ms);
}

static const CBenchRow stop(
    "device: stop request to confirmed stop, at line speed",
    [] {
        Attach({"--line", "timed"});
    },
    [] {
        Connection().device->RequestHighVoltageOff();
        WaitUntil([] { return !Connection().device->Instrument().MayTubeBeOn(); });
    },
    BeginMeasuring);
