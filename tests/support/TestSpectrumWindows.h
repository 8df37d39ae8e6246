#pragma once

#include "support/TestServices.h"

#include "document/WyvDoc.h"
#include "refdata/SimulatedMeasurement.h"
#include "view/ui/SpectrumWindows.h"
#include "view/ui/StaticWyvView.h"
#include "view/ui/WyvView.h"

#include <QTest>

// Spectrum windows in a bare main window, without the rest of the program.
class CTestSpectrumWindows : public CTestServices {
  public:
    explicit CTestSpectrumWindows(QSize size = {1100, 700}) {
        frame.resize(size);
        frame.show();
        frame.activateWindow();
        QCoreApplication::processEvents();
    }
    ~CTestSpectrumWindows() { QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); }

    CMdiFrameWindow frame{0};
    CRecentFiles recentFiles{Settings(), 4};
    CSpectrumWindows windows{Services(), frame, recentFiles};

    // A minute on Fe 68, Cr 17, Ni 12, Mo 3.
    static const TSpectrum& Steel() {
        static const TSpectrum steel = SimulateMinute(UsualTubeSetting(), "Fe 68 Cr 17 Ni 12 Mo 3");
        return steel;
    }

    // In a new, active window; with `main` as that one's twin.
    CWyvDoc& Show(const TSpectrum& spectrum, CWyvDoc* main = nullptr) {
        CWyvDoc& document = *windows.New(main);
        document.SetSpectrum(spectrum);
        document.Incoming().FillDefaults();
        QCoreApplication::processEvents();
        return document;
    }

    CWyvDoc& ShowAnalysed(const TSpectrum& spectrum, const TElementList& elements = {24, 26, 28, 42}) {
        CWyvDoc& document = Show(spectrum);
        document.MarkElements(elements);
        EXPECT_TRUE(Analyse(document));
        return document;
    }

    static bool Analyse(CWyvDoc& document) {
        return document.ShownResult().ToggleResult(EResultKind::MarkedElements, false);
    }

    // Of the active document.
    CChildFrame& Window() const { return *static_cast<CChildFrame*>(frame.ActiveWindow()); }
    CWyvView& View() const { return Window().View(); }
    const CViewport& Viewport() const { return View().Plot().viewport; }

    // Runs the commands and lets the windows follow.
    void Send(std::initializer_list<int> commands) {
        for (const int command : commands) {
            EXPECT_TRUE(frame.Commands().Send(command)) << "Command " << command;
            QCoreApplication::processEvents();
        }
    }
    TCommandState State(int command) { return frame.Commands().State(command); }

    // A point of the plot over an energy.
    QPoint PointAt(double energy) const {
        return {View().Layout().geometry.X(ChannelFromEnergy(energy, View().Plot().content.calibration.energy)), 100};
    }
};
