#include "support/TestSpectrumWindows.h"

#include "services/CommandIds.h"
#include "view/Ids.h"

#include <QMdiSubWindow>
#include <QScrollBar>
#include <QSignalSpy>
#include <QSplitterHandle>

namespace {

class Input : public testing::Test, public CTestSpectrumWindows {
  protected:
    QWidget* Plot() const { return View().viewport(); }
    void Click(QPoint point, Qt::MouseButton button = Qt::LeftButton) { QTest::mouseClick(Plot(), button, {}, point); }
    // To whatever has the focus, as the desktop sends it.
    void Key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClick(frame.windowHandle(), key, modifiers);
    }

    static void Drag(QWidget* widget, std::initializer_list<QPoint> way) {
        QTest::mousePress(widget, Qt::LeftButton, {}, *way.begin());
        for (const QPoint point : way)
            QTest::mouseMove(widget, point);
        QTest::mouseRelease(widget, Qt::LeftButton, {}, way.end()[-1]);
    }

    void Wheel(int angle, QPoint point) {
        QWheelEvent event(point, Plot()->mapToGlobal(point), {}, {0, angle}, {}, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(Plot(), &event);
    }

    CStaticWyvView& Overview() const { return *Window().findChild<CStaticWyvView*>(); }
    std::string Reading(size_t index) const { return Overview().Readings().at(index).value.toStdString(); }
};

} // namespace

TEST_F(Input, KModeNamesTheElementAtTheCursorAndMarksIt) {
    CWyvDoc& main = Show(Steel());
    CWyvDoc& light = Show(Steel(), &main);
    main.MarkElements({24, 28});
    windows.Activate(main);
    Click(PointAt(6.40));
    EXPECT_NEAR(Viewport().Cursor(), 334, 3);
    EXPECT_EQ(Reading(1), std::to_string(Steel().counts[Viewport().Cursor()]));
    EXPECT_FALSE(State(ID_TOGGLE_ELEMENT_AT_CURSOR).enabled);

    Key(Qt::Key_K);
    EXPECT_EQ(Reading(3), "Fe");
    EXPECT_EQ(Questions().status.back(), LoadText(IDS_MODE_K_LINES));
    Send({ID_TOGGLE_ELEMENT_AT_CURSOR});
    EXPECT_EQ(main.GetMarkedElements(), (TElementList{24, 26, 28}));
    EXPECT_EQ(light.GetMarkedElements(), main.GetMarkedElements());
    EXPECT_EQ(State(ID_TOGGLE_ELEMENT_AT_CURSOR).checked, true);
    Send({ID_TOGGLE_ELEMENT_AT_CURSOR});
    EXPECT_EQ(Services().elementSelection.elements, (TElementList{24, 28}));

    TSpectrumCalibration stretched = main.GetSpectrum().calibration;
    stretched.energy.c1 *= 7.478 / 6.404;
    main.SetCalibration(stretched);
    EXPECT_EQ(Reading(3), "Ni");

    Key(Qt::Key_Escape);
    EXPECT_FALSE(View().ElementAtCursor());
    EXPECT_EQ(State(ID_IDENTIFY_OFF).checked, true);
}

TEST_F(Input, TheHintOfTheModeComesBackButHidesNoWarning) {
    Show(Steel());
    Send({ID_IDENTIFY_K_LINES});
    const auto hintsOnEntering = [this](std::string_view status) {
        frame.SetStatus(status);
        Questions().status.clear();
        QEnterEvent enter({}, {}, {});
        QCoreApplication::sendEvent(Plot(), &enter);
        return Questions().status;
    };
    EXPECT_EQ(hintsOnEntering({}), std::vector{LoadText(IDS_MODE_K_LINES)});
    EXPECT_TRUE(hintsOnEntering("A warning").empty());
}

TEST_F(Input, SpacePansAndGivesTheModeBack) {
    Show(Steel());
    Send({ID_ZOOM_IN_X, ID_ZOOM_IN_X, ID_IDENTIFY_K_LINES});
    const int start = Viewport().ScrollPosition().x();
    QTest::keyPress(&View(), Qt::Key_Space);
    QKeyEvent repeat(QEvent::KeyRelease, Qt::Key_Space, {}, {}, true);
    QCoreApplication::sendEvent(&View(), &repeat);
    EXPECT_EQ(Plot()->cursor().shape(), Qt::OpenHandCursor);
    Drag(Plot(), {{500, 100}, {450, 100}, {377, 130}});
    EXPECT_NEAR(Viewport().ScrollPosition().x(), start + 123, 3); // the margin may have changed
    EXPECT_EQ(View().horizontalScrollBar()->value(), Viewport().ScrollPosition().x());
    QTest::keyRelease(&View(), Qt::Key_Space);
    EXPECT_EQ(windows.Modes().Mode(), EMouseMode::IdentifyK);
    EXPECT_EQ(Questions().status.back(), LoadText(IDS_MODE_K_LINES));

    QTest::keyPress(&View(), Qt::Key_Space);
    View().clearFocus();
    EXPECT_EQ(windows.Modes().Mode(), EMouseMode::IdentifyK);

    Send({ID_TOOL_PAN}); // against the left end and back
    View().Move(&CViewport::ScrollXTo, 100);
    Drag(Plot(), {{100, 100}, {400, 100}, {400, 101}, {370, 100}});
    EXPECT_EQ(Viewport().ScrollPosition().x(), 30);
}

TEST_F(Input, BandClicksAndWheelZoom) {
    Show(Steel());
    Send({ID_TOOL_ZOOM_BAND});
    const QPoint iron = PointAt(6.40);
    const QPoint eighth(Plot()->width() / 8, 0);
    Drag(Plot(), {iron - eighth, iron, iron + eighth});
    EXPECT_EQ(Viewport().ZoomX(), 4);
    EXPECT_NEAR(PointAt(6.40).x(), Plot()->width() / 2, 60);
    EXPECT_TRUE(View().horizontalScrollBar()->isVisible());
    Click({300, 100});
    EXPECT_EQ(Viewport().ZoomX(), 8);
    Click({300, 100}, Qt::RightButton);
    EXPECT_EQ(Viewport().ZoomX(), 4);

    const QPoint chromium = PointAt(5.41);
    for (const int angle : {0, 50, 50, 0})
        Wheel(angle, chromium);
    EXPECT_EQ(Viewport().ZoomX(), 4);
    Wheel(50, chromium);
    EXPECT_EQ(Viewport().ZoomX(), 8);
    EXPECT_NEAR(PointAt(5.41).x(), chromium.x(), 40);
    Wheel(-360, chromium);
    EXPECT_EQ(Viewport().ZoomX(), 1);
    EXPECT_FALSE(View().horizontalScrollBar()->isVisible());

    QTest::mousePress(Plot(), Qt::LeftButton, {}, {200, 100});
    QTest::mouseMove(Plot(), {300, 100});
    Key(Qt::Key_Escape);
    QTest::mouseRelease(Plot(), Qt::LeftButton, {}, {300, 100});
    EXPECT_EQ(Viewport().ZoomX(), 1);
}

TEST_F(Input, OverviewBarsAndKeysMoveThePlot) {
    Show(Steel());
    Key(Qt::Key_Plus, Qt::ControlModifier | Qt::KeypadModifier);
    Send({ID_ZOOM_IN_X, ID_ZOOM_IN_X});
    ASSERT_EQ(Viewport().ZoomX(), 8);
    EXPECT_EQ(windows.Modes().Mode(), EMouseMode::Pointer);

    CStaticWyvView& overview = Overview();
    const int width = overview.width();
    Drag(&overview, {{width / 2, 60}, {width / 3, 70}, {width / 4, 5}});
    EXPECT_NEAR(Viewport().Cursor(), 512, 2);
    EXPECT_EQ(Viewport().Visible().first, Viewport().Cursor() - 128);
    const int first = Viewport().Visible().first;
    QTest::mouseClick(&overview, Qt::LeftButton, {}, {width / 2, 10});
    EXPECT_EQ(Viewport().Visible().first, first);

    View().horizontalScrollBar()->triggerAction(QAbstractSlider::SliderPageStepSub);
    EXPECT_EQ(Viewport().Visible().first, first - 128);
    View().horizontalScrollBar()->triggerAction(QAbstractSlider::SliderToMinimum);
    Wheel(-120, {300, 100});
    EXPECT_EQ(Viewport().Visible().first, 12);

    const int cursor = Viewport().Cursor();
    Key(Qt::Key_Left);
    EXPECT_EQ(Reading(0), std::to_string(cursor - 1));

    Send({ID_SCALE_TO_VISIBLE, ID_ZOOM_IN_Y});
    QScrollBar& vertical = *View().verticalScrollBar();
    EXPECT_TRUE(vertical.isVisible());
    vertical.setValue(5);
    vertical.triggerAction(QAbstractSlider::SliderPageStepSub);
    EXPECT_EQ(vertical.value(), vertical.maximum());
    EXPECT_EQ(Reading(5), "0");
}

TEST_F(Input, RightButtonAndEnterAskForTheReport) {
    Show(Steel());
    const QSignalSpy reports(&windows, &COpenSpectra::ReportRequested);
    Click({300, 100}, Qt::RightButton);
    Key(Qt::Key_Return);
    Key(Qt::Key_Return, Qt::ShiftModifier);
    Send({ID_TOOL_PAN});
    Click({300, 100}, Qt::RightButton);
    EXPECT_EQ(reports.count(), 2);
}

TEST_F(Input, KeysGoThroughTheWindowsAndCloseThem) {
    const std::vector<CWyvDoc*> all = {windows.New(), windows.New(), windows.New()};
    QCoreApplication::processEvents();
    Key(Qt::Key_Tab, Qt::ControlModifier);
    EXPECT_EQ(windows.Active(), all[0]);
    Key(Qt::Key_F6, Qt::ControlModifier);
    EXPECT_EQ(windows.Active(), all[1]);
    Key(Qt::Key_F4, Qt::ControlModifier);
    QCoreApplication::processEvents();
    EXPECT_EQ(windows.All(), (std::vector{all[0], all[2]}));
    EXPECT_TRUE(View().hasFocus());
    EXPECT_TRUE(Window().parentWidget()->isMaximized());
}

TEST_F(Input, TheSplitterTogglesAndNewWindowsAndRunsTakeItsPlace) {
    Show(Steel());
    const auto share = [this] {
        return 1.0 * View().height() / (View().height() + Overview().height() - OVERVIEW_HEADER_HEIGHT);
    };
    QWidget* bar = Window().findChild<QSplitter*>()->handle(1);
    EXPECT_NEAR(share(), 0.8, 0.002);
    QTest::mouseDClick(bar, Qt::LeftButton);
    EXPECT_EQ(share(), 1);
    QTest::mouseDClick(bar, Qt::LeftButton);
    frame.resize(900, 500);
    QCoreApplication::processEvents();
    EXPECT_NEAR(share(), 0.8, 0.003);

    QTest::mousePress(bar, Qt::LeftButton, {}, {10, 1});
    QTest::mouseMove(bar, {10, -100});
    QTest::mouseRelease(bar, Qt::LeftButton, {}, {10, 1});
    const double dragged = share();
    EXPECT_LT(dragged, 0.6);
    Show(Steel());
    EXPECT_NEAR(share(), dragged, 0.003);

    for (const auto& [stored, kept] : {std::pair("0.5", "0.500000"), {"1.7", "0.800000"}, {"x", "0.800000"}}) {
        ASSERT_TRUE(Settings().SetText("Properties", "Splitter position", stored));
        CMdiFrameWindow other(0);
        CSpectrumWindows(Services(), other, recentFiles).New();
        EXPECT_EQ(Settings().GetText("Properties", "Splitter position"), kept);
    }
}
