#include "Bench.h"

#include "support/TestSpectra.h"

#include "evaluation/ElementLines.h"
#include "evaluation/SyntheticSpectrum.h"

namespace {

struct TSteel {
    CTestServices services;
    CTestSpectra spectra{services};
    TSpectrum spectrum = SimulateMinute(UsualTubeSetting(), "Fe 68 Cr 17 Ni 12 Mo 3");
    CWyvDoc& document = spectra.Add(spectrum);
};

} // namespace

static CBenchRow calibration(
    "evaluation: peak search with automatic calibration", [] { Shared<TSteel>(); },
    [] {
        TSteel& steel = Shared<TSteel>();
        const TPeakSettings settings = ReadPeakSettings(steel.services.ActiveProduct().Settings(), ECondition::Main);
        const auto lines = ReadScaleLines(*steel.services.Services().products.Database().Get(), {24, 26, 28, 42});
        Need(lines && CalibrateFromElementLines(steel.spectrum, SearchPeaks(steel.spectrum, settings), *lines));
    });

static CBenchRow synthetic(
    "evaluation: synthetic spectrum of a steel", [] { Shared<TSteel>(); },
    [] {
        CWyvDoc& document = Shared<TSteel>().document;
        document.SetModifiedFlag(false);
        Need(GenerateSyntheticSpectrum(document, {{{24, 0.17}, {26, 0.68}, {28, 0.12}, {42, 0.03}}}));
    });
