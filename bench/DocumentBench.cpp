#include "Bench.h"

#include "support/TestSpectra.h"

#include "spectrum/SpectrumFile.h"
#include "spectrum/SpectrumOperations.h"

#include <fstream>

namespace {

// A saved document of 4,096 channels with 20 overlays, each on a scale of its own. All are drawn without background and
// scaled to their maximum, which is the most work.
struct TComparedSteels {
    CTestServices app;
    CTestSpectra spectra{app};
    TSpectrum steel = InFinerChannels(SimulateMeasurement(UsualTubeSetting(), "Fe 68 Cr 17 Ni 12 Mo 3"));
    std::filesystem::path path = app.Folder() / "compared.wyv";
    CWyvDoc* document;

    TComparedSteels() {
        Need(app.Settings().SetInt("Scale Properties", "Scale Mode", 1) &&
             app.Settings().SetInt("Properties", "Subtract Background", 1));
        document = &spectra.Add(steel);
        for (int number = 1; number <= 20; ++number) {
            TSpectrum overlay = steel;
            overlay.calibration.energy.c1 *= 1 + number / 1000.0;
            const std::filesystem::path file = app.Folder() / (std::to_string(number) + ".wyv");
            Need(SaveSpectrumFile(file, overlay).IsOk());
            document->EditComparison(
                [&](CComparison& comparison) { comparison.AddSpectrum(*ReadSpectrumCounts(file)); });
        }
        Need(document->SaveToFile(path));
    }
};

} // namespace

static const CBenchRow Open(
    "document: open 4,096 channels with 20 overlays", [] { Shared<TComparedSteels>(); },
    [] {
        TComparedSteels& steels = Shared<TComparedSteels>();
        CWyvDoc document(steels.spectra);
        Need(document.OnOpenDocument(steels.path) && document.Comparison().Entries().size() == 21);
    });

// A document in a folder of 100,000 files, whose 50 overlays are in it no more.
struct TMovedOverlays {
    CTestServices app;
    CTestSpectra spectra{app};
    std::filesystem::path path = app.Folder() / "compared.wyv";

    TMovedOverlays() {
        const TSpectrum steel = SimulateMeasurement(UsualTubeSetting(), "Fe 68 Cr 17 Ni 12 Mo 3");
        CWyvDoc& document = spectra.Add(steel);
        const std::filesystem::path overlay = app.Folder() / "overlay.wyv";
        Need(SaveSpectrumFile(overlay, steel).IsOk());
        document.EditComparison([&](CComparison& comparison) {
            for (int number = 1; number <= 50; ++number) {
                TCompareSpectrum entry = *ReadSpectrumCounts(overlay);
                entry.Path = app.Folder() / ("moved " + std::to_string(number) + ".wyv");
                comparison.AddSpectrum(entry);
            }
        });
        Need(document.SaveToFile(path));
        for (int number = 0; number < 100'000; ++number)
            std::ofstream(app.Folder() / ("sample " + std::to_string(number) + ".wyv"));
    }
};

static const CBenchRow OpenMoved(
    "document: open with 50 overlays missing among 100,000 files", [] { Shared<TMovedOverlays>(); },
    [] {
        TMovedOverlays& moved = Shared<TMovedOverlays>();
        CWyvDoc document(moved.spectra);
        Need(document.OnOpenDocument(moved.path) && document.Comparison().Entries().size() == 51);
    });

static const CBenchRow NewCounts(
    "document: new counts to shown values, with 20 overlays", [] { Shared<TComparedSteels>(); },
    [] {
        TComparedSteels& steels = Shared<TComparedSteels>();
        steels.document->Incoming().SetCounts(steels.steel.Counts(), 60, 62);
    });
