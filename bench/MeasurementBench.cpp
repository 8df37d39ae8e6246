#include "Bench.h"

#include "device/DeviceManager.h"
#include "device/ui/WaitingDlg.h"
#include "measurement/Measurement.h"
#include "simulator/SimulatedInstrument.h"
#include "support/TestSpectra.h"

namespace {

struct TNoDialogs : CMeasurementDialogs {
    bool isOpen = false;

    bool IsDialogOpen() const override { return isOpen; }
    std::optional<TSampleRun> SetUpChanger() override { return {}; }
    ENextSample ChooseNextSample(const TSampleRun&, size_t&) override { return ENextSample::Cancelled; }
    void ShowReport(const TReportRun&, TBisJobRun*) override {}
    void LogResults(const TReportRun&) override {}
};

// The simulator is a process of its own here, so that every wait for the instrument takes its real time.
struct TLaboratory {
    TLaboratory() {
        setenv("WYV_INSTRUMENT_PORT", simulator.Port().c_str(), 1);
        Need(acquisition.Connect());
    }

    void RunUntil(const std::function<bool()>& condition) {
        while (!condition()) {
            Need(!acquisition.IsIdle());
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        }
    }
    void AwaitNewCounts() {
        const TSpectrum& spectrum = acquisition.Document()->GetSpectrum();
        RunUntil([&, former = spectrum.realTime] { return spectrum.realTime > former; });
    }
    void StartUntilFirstCounts() {
        measurement.OnStartMeasurement();
        AwaitNewCounts();
    }
    void Restart() {
        acquisition.Stop();
        StartUntilFirstCounts();
    }

    CSimulatedInstrument simulator;
    CTestServices app;
    CTestSpectra spectra{app};
    CSerialPortOpener ports;
    CWaitingDlg wait;
    CDeviceManager devices{app, ports, wait};
    CAcquisition acquisition{app, spectra, devices, wait};
    TNoDialogs dialogs;
    CMeasurement measurement{app, spectra, acquisition, dialogs};
};

TLaboratory& Laboratory() {
    return Shared<TLaboratory>();
}

} // namespace

static const CBenchRow start(
    "measurement: Start to the first counts", [] {}, [] { Laboratory().StartUntilFirstCounts(); },
    [] { Laboratory().acquisition.Stop(); });

static const CBenchRow stop(
    "measurement: Stop to idle", [] {}, [] { Laboratory().measurement.OnStopMeasurement(); },
    [] { Laboratory().Restart(); });

// An open dialog parts the stop from what follows it.
static void FinishBeneathDialog() {
    TLaboratory& laboratory = Laboratory();
    laboratory.Restart();
    laboratory.dialogs.isOpen = true;
    Need(laboratory.simulator.Control("skip 140"));
    laboratory.RunUntil([&] { return laboratory.measurement.IsWaitingForDialog(); });
    laboratory.dialogs.isOpen = false;
}

static const CBenchRow result(
    "measurement: end of the stop to the result", [] {},
    [] {
        Laboratory().measurement.Proceed();
        Need(Laboratory().spectra.Active()->GetResult());
    },
    FinishBeneathDialog);

// On demand it is the same work as for each of the device's messages, at a moment that can be timed.
static const CBenchRow counts(
    "measurement: new counts taken into the document",
    [] {
        Laboratory().app.ActiveProduct().Settings().SetFlag(ESetting::AutoGet, false);
        Laboratory().Restart();
    },
    [] { Laboratory().acquisition.ReadDeviceSpectrum(); }, [] { Laboratory().AwaitNewCounts(); });
