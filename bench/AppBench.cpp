#include "Bench.h"

#include "app/SingleInstance.h"
#include "app/ui/Modules.h"
#include "products/ProductFile.h"
#include "refdata/SimulatedMeasurement.h"
#include "simulator/SimulatedInstrument.h"
#include "spectrum/SpectrumFile.h"
#include "support/TestServices.h"

#include <QProcess>

// The simulator is a process of its own here, so that every wait for the instrument takes its real time.
struct TInstallation {
    TInstallation() { setenv("WYV_INSTRUMENT_PORT", simulator.Port().c_str(), 1); }

    void Start() {
        wyv.emplace(TStartup{{}, [](int, EPasswordPrompt) { return std::nullopt; }, ports, video});
        Need(wyv->Start() && wyv->Modules().devices.IsDeviceConnected());
        wyv->Frame().repaint();
    }

    void Exit() {
        Need(!wyv || wyv->Frame().close());
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        wyv.reset();
    }

    void Restart() {
        Exit();
        Start();
    }

    CTemporaryDataRoot root;
    CTestApplication application{WyvRes()};
    CSimulatedInstrument simulator;
    CSerialPortOpener ports;
    CComputerVideo video;
    std::optional<CWyvApp> wyv;
};

static TInstallation& Installation() {
    return Shared<TInstallation>();
}

static void AddProducts() {
    static constexpr int PRODUCTS = 200;
    static constexpr int SAMPLES = 20;
    Installation().Restart();
    const TServices& services = Installation().wyv->Services();
    const std::filesystem::path file = DataRoot() / "standard.wyv";
    Need(SaveSpectrumFile(file, SimulateMeasurement(UsualTubeSetting(), "Fe 70 Cr 18 Ni 12")).IsOk());
    CStandardSample sample;
    Need(sample.LoadSpectrum(file).IsOk());

    CProduct product("Product", services.workplace);
    product.AddMethod(product.MakeMethod("Method"));
    product.CurrentMethod()->Databases = {services.products.Database().GetPath()};
    for (int i = 0; i < SAMPLES; i++) {
        sample.Name = "Sample " + std::to_string(i);
        product.AddSample(sample);
    }
    const std::filesystem::path folder = services.products.Folder().Paths().folder;
    const std::string bytes = *WriteProduct(product, folder);
    for (int i = 0; i < PRODUCTS; i++)
        Need(ReplaceWholeFile(folder / ("Product " + std::to_string(i) + ".prd"), bytes).IsOk());
}

static const CBenchRow start(
    "app: start to a usable window", {}, [] { Installation().Start(); }, [] { Installation().Exit(); });

static const CBenchRow startWithProducts(
    "app: start with 200 products of 20 standard samples", AddProducts, [] { Installation().Start(); },
    [] { Installation().Exit(); });

static const CBenchRow leave(
    "app: exit", {}, [] { Installation().Exit(); }, [] { Installation().Restart(); });

static std::filesystem::path HandedFile() {
    return DataRoot() / "handed.wyv";
}

static void Listen() {
    Installation();
    Need(SaveSpectrumFile(HandedFile(), SimulateMeasurement(UsualTubeSetting(), "Fe 100")).IsOk());
    CSingleInstance& instance = Shared<CSingleInstance>();
    Need(*instance.EnsureSingleInstance({}));
    QObject::connect(&instance, &CSingleInstance::StartedAgain,
                     [&instance] { Installation().wyv->HandOver(instance.TakeFiles()); });
}

static void HandOver() {
    QProcess second;
    second.start(QString::fromStdString(ProgramFolder() / "Wyv"), {QString::fromStdString(HandedFile())});
    while (second.state() != QProcess::NotRunning)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    QCoreApplication::processEvents();
    Need(Installation().wyv->Modules().spectra.FindByPath(HandedFile()) != nullptr);
}

static const CBenchRow handOver("app: second start, until its file is open in the first", Listen, HandOver,
                                [] { Installation().Restart(); });
