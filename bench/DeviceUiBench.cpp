#include "Bench.h"

#include "device/Ids.h"
#include "device/ui/DppSettingsDialog.h"
#include "device/ui/WaitingDlg.h"
#include "simulator/SimulatedInstrument.h"
#include "support/TestServices.h"

#include <QCoreApplication>

// The simulator's process behind a real port, at the speed of a real line.
struct TServiceBench final : CPortOpener {
    TServiceBench() { devices.StartDevice(); }

    std::vector<TAttachedInstrument> FindInstruments() override { return {{instrument.Port(), "simulator"}}; }
    TResult<std::shared_ptr<CDevicePort>> Open(const std::filesystem::path& port) override { return ports.Open(port); }

    void OpenWindow() {
        window.emplace(
            app, devices, [] { return false; }, nullptr);
        window->show();
        AwaitSlot();
    }
    void AwaitSlot() {
        while (!window->Control(IDC_DPP_WRITE)->isEnabled())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        QCoreApplication::processEvents();
    }

    CTestServices app{ELaunchMode::Home};
    CSimulatedInstrument instrument{"--line", "timed"};
    CSerialPortOpener ports;
    CWaitingDlg wait;
    CDeviceManager devices{app, *this, wait};
    std::optional<CDppSettingsHostDialog> window;
};

// The activation of the slot that the last round has read is no part of the next.
static void LetDeviceRest() {
    using namespace std::chrono_literals;
    std::this_thread::sleep_for(400ms);
    QCoreApplication::processEvents();
}

static const CBenchRow opened(
    "device: pulse-processor window opened to its filled page", [] { Shared<TServiceBench>(); },
    [] { Shared<TServiceBench>().OpenWindow(); }, LetDeviceRest);

static const CBenchRow written(
    "device: pulse-processor slot written and read back", [] { Shared<TServiceBench>().OpenWindow(); },
    [] {
        Shared<TServiceBench>().window->RunCommand(IDC_DPP_WRITE);
        Shared<TServiceBench>().AwaitSlot();
    },
    LetDeviceRest);
