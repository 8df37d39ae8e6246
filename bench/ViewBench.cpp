#include "Bench.h"

#include "support/TestSpectrumWindows.h"

#include "products/ProductSession.h"
#include "spectrum/SpectrumOperations.h"

#include <QPainter>

namespace {

// A plot of 1,600 by 900 pixels with an analysed steel in 4,096 channels.
struct TWindow : CTestSpectrumWindows {
    TWindow() {
        TSpectrum spectrum = Steel();
        spectrum.channelCount = MAX_CHANNELS;
        RebinCounts(Steel().Counts(), spectrum.Counts());
        spectrum.calibration.energy.c1 /= 2;
        ShowAnalysed(spectrum);
        for (int round = 0; round < 6; ++round) { // the overview takes its share of every change
            frame.resize(frame.size() + QSize(1600, 900) - View().viewport()->size());
            QCoreApplication::processEvents();
        }
        Need(!View().Layout().labels.empty());
    }

    void Paint(int scale) {
        QImage& image = screens[scale - 1];
        if (image.isNull()) {
            image = QImage(View().viewport()->size() * scale, QImage::Format_RGB32);
            image.setDevicePixelRatio(scale);
        }
        View().viewport()->render(&image, {}, {}, {});
    }

    QImage screens[2];
};

TWindow& Window() {
    return Shared<TWindow>();
}

void StepCursor() {
    Window().View().Move(&CViewport::StepCursor, 1);
    QCoreApplication::processEvents();
}

void BuildMarkers() {
    std::vector<TResultElementMarker> elements;
    for (int number = 20; number < 70; ++number)
        elements.push_back({number, 100.0 * number, SERIES_K});
    CDatabase& database = *Window().Services().products.Database().Get();
    Need(BuildLineMarkers(database, elements, Window().View().Plot().content.result->counts).size() >= 100);
}

void AddOverlays() {
    Window().windows.Active()->EditComparison([](CComparison& comparison) {
        TSpectrum other = CTestSpectrumWindows::Steel();
        for (int overlay = 0; overlay < 20; ++overlay) {
            other.calibration.energy.c1 *= 1.02;
            comparison.AddSpectrum(MakeCompareSpectrum("overlay", other, 0));
        }
        comparison.SetDisplayOn(true);
    });
    Need(Window().View().Plot().content.comparisons.size() == 20);
}

} // namespace

static const CBenchRow painted("view: 4,096 channels painted with result and labels", Window,
                               [] { Window().Paint(1); });
static const CBenchRow doubled("view: the same at scale 2", Window, [] { Window().Paint(2); });
static const CBenchRow stepped(
    "view: cursor step while K lines are identified", [] { Window().windows.Modes().Identify(SERIES_K); }, StepCursor);
static const CBenchRow marked("view: markers of 50 elements", Window, BuildMarkers);
static const CBenchRow overlaid("view: painted with 20 overlays", AddOverlays, [] { Window().Paint(1); });
