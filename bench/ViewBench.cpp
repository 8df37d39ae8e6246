#include "Bench.h"

#include "support/TestSpectrumWindows.h"

#include "products/ProductSession.h"
#include "spectrum/SpectrumOperations.h"

#include <QPainter>

namespace {

constexpr size_t OVERLAYS = 20;

// A plot of 1,600 by 900 pixels with an analysed steel in 4,096 channels.
struct TWindow : CTestSpectrumWindows {
    TWindow() {
        TSpectrum spectrum = InFinerChannels(Steel());
        ShowAnalysed(spectrum).EditComparison([&spectrum](CComparison& comparison) {
            for (size_t overlay = 0; overlay < OVERLAYS; ++overlay) {
                spectrum.calibration.energy.c1 *= 1.02;
                comparison.AddSpectrum(MakeCompareSpectrum("overlay", spectrum, 0));
            }
        });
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
    const CDatabase& database = *Window().Services().products.Database().Get();
    Need(BuildLineMarkers(database, elements, Window().View().Plot().content.result->counts).size() >= 100);
}

// The rows run in any order.
auto Prepare(bool withOverlays, ESeries identified = SERIES_NONE) {
    return [=] {
        Window().windows.Active()->SetComparisonShown(withOverlays);
        Window().windows.Modes().Identify(identified);
        QCoreApplication::processEvents();
        Need(Window().View().Plot().content.comparisons.size() == (withOverlays ? OVERLAYS : 0));
    };
}

} // namespace

static const CBenchRow painted("view: paint with result and labels", Prepare(false), [] { Window().Paint(1); });
static const CBenchRow doubled("view: paint with result and labels, scale 2", Prepare(false),
                               [] { Window().Paint(2); });
static const CBenchRow overlaid("view: paint with 20 overlays", Prepare(true), [] { Window().Paint(1); });
static const CBenchRow stepped("view: cursor step while K lines are identified", Prepare(false, SERIES_K), StepCursor);
static const CBenchRow marked("view: markers of 50 elements", Prepare(false), BuildMarkers);
