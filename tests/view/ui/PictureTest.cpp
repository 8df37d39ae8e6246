#include "support/TestSpectrumWindows.h"
#include "support/Windows.h"

#include "services/CommandIds.h"
#include "view/Ids.h"

#include <QGraphicsView>
#include <QPrintPreviewDialog>
#include <QPrintPreviewWidget>
#include <QPrinter>
#include <QProcess>
#include <QScreen>

namespace {

class Picture : public testing::Test, public CTestSpectrumWindows {
  protected:
    QImage Painted() const { return View().viewport()->grab().toImage(); }

    // The highest row in which a colour, or its blend with the dark blue ground, is seen in the plot.
    int TopOfYellow() const {
        const QImage image = Painted();
        const QRect box = View().Layout().geometry.box;
        for (int y = 0; y <= box.bottom(); ++y)
            for (int x = box.left() + 1; x <= box.right(); ++x)
                if (const QColor color = image.pixelColor(QPoint(x, y) * image.devicePixelRatio());
                    color.red() > color.blue() + 20 && color.green() > color.blue() + 20)
                    return y;
        return -1;
    }

    std::vector<std::string> Labels() const {
        std::vector<std::string> texts;
        for (const TPlacedLabel& label : View().Layout().labels)
            texts.push_back(label.head + label.tail);
        return texts;
    }

    static void AddDifference(CWyvDoc& document, const TSpectrum& other) {
        document.EditComparison([&](CComparison& comparison) {
            const EEntryId subtracted = comparison.AddSpectrum(MakeCompareSpectrum("other", other, 0));
            comparison.AddCombination({"difference", 0x8080FF, EDrawMode::Line,
                                       std::vector<TCompareTerm>{{comparison.Own().Id, 1}, {subtracted, -1}}});
            comparison.SetDisplayOn(true);
        });
    }
};

} // namespace

TEST_F(Picture, OddSpectraFillThePlot) {
    TSpectrum ones = Steel();
    for (uint32_t& count : ones.Counts())
        count = count > 3000 && count % 3 == 0;
    TSpectrum huge = Steel();
    const double factor = 1e9 / *std::ranges::max_element(huge.counts);
    for (uint32_t& count : huge.Counts())
        count = static_cast<uint32_t>(count * factor);

    const std::pair<std::string, std::function<void()>> cases[] = {
        {"empty", [&] { windows.New(); }},
        {"ones", [&] { Show(ones); }},
        {"huge", [&] { Show(huge); }},
        {"difference", [&] { AddDifference(Show(Steel()), SimulateMinute(UsualTubeSetting(), "Fe 30 Ni 30 Cu 40")); }},
    };
    ASSERT_TRUE(Settings().SetInt("Properties", "AutoSave", 0));
    for (const auto& [name, show] : cases) {
        show();
        SavePicture(frame, "view-" + name);
        EXPECT_NEAR(TopOfYellow(), name == "empty" ? View().Layout().geometry.floor : 10, 2) << name;
        Send({ID_LOG_SCALE});
        SavePicture(frame, "view-" + name + "-log");
        EXPECT_NEAR(TopOfYellow(), name == "empty" ? -1 : 10, 2) << name;
    }
}

TEST_F(Picture, LabelsNameThePeaksAndKeepApart) {
    ShowAnalysed(Steel());
    const auto check = [this](const char* name) {
        SavePicture(frame, name);
        const std::vector<TPlacedLabel>& labels = View().Layout().labels;
        for (size_t i = 0; i < labels.size(); ++i)
            for (size_t j = 0; j < i; ++j)
                EXPECT_FALSE(labels[i].Rect().intersects(labels[j].Rect())) << name;
        for (const char* label : {"Cr Kα", "Fe Kα", "Fe Kβ", "Ni Kα"})
            EXPECT_EQ(std::ranges::count(Labels(), label), 1) << name << ": " << label;
    };
    check("view-result");
    Send({ID_LOG_SCALE});
    check("view-result-log");
    EXPECT_EQ(std::ranges::count(Labels(), "Mo Lα"), 1);
    EXPECT_EQ(std::ranges::count(Labels(), "Cr Lα"), 0) << "there is only noise";
    View().Move(&CViewport::ZoomInOnChannel, 334, 3);
    Send({ID_IDENTIFY_K_LINES});
    check("view-zoomed-log");
    Send({ID_LOG_SCALE, ID_SUBTRACT_BACKGROUND, ID_STYLE_POINTS});
    check("view-zoomed-points");

    ASSERT_TRUE(Settings().SetInt("Scale Properties", "Scale Mode", 1));
    ASSERT_TRUE(Settings().SetInt("Properties", "Show Labels Rect", 1));
    Q_EMIT Services().changes.Scale();
    Q_EMIT Services().changes.Display();
    Send({ID_STYLE_BARS, ID_SCALE_TO_VISIBLE, ID_ZOOM_OUT_Y});
    check("view-scaled-bars");
    Send({ID_SHOW_LABELS});
    EXPECT_TRUE(Labels().empty());
}

TEST_F(Picture, EnergiesAboveTheTubeVoltageAreShadedWhileTheProgramControlsTheTube) {
    Show(Steel()).Incoming().SetVoltage(30);
    Send({ID_SHOW_GRID});
    const auto colorAt = [this](double energy) {
        const QImage image = Painted();
        return image.pixelColor(PointAt(energy) * image.devicePixelRatio());
    };
    EXPECT_EQ(colorAt(29.8), QColor(0, 0, 0x80));
    EXPECT_EQ(colorAt(30.2), QColor(0x58, 0x58, 0x7C));
    ActiveProduct().Settings().SetFlag(ESetting::ControlEnable, false);
    Q_EMIT Services().changes.Acquisition();
    EXPECT_EQ(colorAt(30.2), QColor(0, 0, 0x80));
}

// Cursor, lines, band and ticks repaint narrow strips only.
TEST_F(Picture, StripsLeaveNoTraces) {
    ShowAnalysed(Steel());
    QWidget* plot = View().viewport();
    const auto expectAsIfPaintedWhole = [&](const char* step) {
        QCoreApplication::processEvents();
        const auto onScreen = [&] { return frame.screen()->grabWindow(frame.winId()).toImage(); };
        const QImage shown = onScreen();
        frame.repaint();
        EXPECT_TRUE(shown == onScreen()) << step;
    };
    Send({ID_LOG_SCALE, ID_ZOOM_IN_X});
    View().Move(&CViewport::CentreOnChannel, 300);
    for (const int command : {ID_IDENTIFY_OFF, ID_IDENTIFY_K_LINES}) {
        Send({command});
        for (const double energy : {5.41, 6.40, 6.43, 7.47, 9.0, 0.0}) {
            QTest::mouseClick(plot, Qt::LeftButton, {}, PointAt(energy));
            QCoreApplication::processEvents();
        }
        expectAsIfPaintedWhole("cursor");
    }
    Send({ID_TOOL_ZOOM_BAND});
    QTest::mousePress(plot, Qt::LeftButton, {}, {400, 100});
    for (const int x : {450, 700, 500, 300, 5, 350}) {
        QTest::mouseMove(plot, {x, x / 2});
        QCoreApplication::processEvents();
    }
    expectAsIfPaintedWhole("band");
    SavePicture(frame, "view-band");
    Send({ID_TOOL_POINTER});
    QTest::mouseRelease(plot, Qt::LeftButton, {}, {350, 100});
    expectAsIfPaintedWhole("no band");
}

TEST_F(Picture, APrintShowsTheWindowAndLeavesItAlone) {
    ShowAnalysed(Steel()).SetTitle("Ring.wyv");
    View().Move(&CViewport::ZoomInOnChannel, 334, 3); // 4 to 8.7 keV
    const QImage before = Painted();

    const QString folder = qEnvironmentVariable("WYV_PICTURES", QtText(Folder().Path().string()));
    for (const auto resolution : {QPrinter::ScreenResolution, QPrinter::HighResolution}) {
        QPrinter printer(resolution);
        printer.setOutputFileName(folder + QStringLiteral("/view-print-%1.pdf").arg(resolution));
        printer.setPageOrientation(QPageLayout::Landscape);
        ASSERT_TRUE(PrintPlot(TPrintedPlot(View()), printer));

        QProcess reader;
        reader.start(QStringLiteral("pdftotext"),
                     {QStringLiteral("-raw"), printer.outputFileName(), QStringLiteral("-")});
        ASSERT_TRUE(reader.waitForFinished(-1));
        const QString text = QString::fromUtf8(reader.readAll()).remove(u' ').remove(u'\n');
        for (const char* part : {"4.55.05.56.06.57.07.58.0", "keV", "Counts", ":Ring.wyv", "Tornhale"})
            EXPECT_TRUE(text.contains(QtText(part))) << part << " in " << text.toStdString();
        for (const char* label : {"CrKα", "CrKβ", "FeKα", "FeKβ", "NiKα", "NiKβ"})
            EXPECT_TRUE(text.contains(QtText(label))) << label << " in " << text.toStdString();
        for (const char* part : {"Mo", "3.5", "9.0"})
            EXPECT_FALSE(text.contains(QtText(part))) << part;

        printer.setOutputFileName(QtText((Folder() / "missing" / "plot.pdf").string()));
        EXPECT_FALSE(PrintPlot(TPrintedPlot(View()), printer));
    }

    CDialogScript script;
    script.Expect<QPrintPreviewDialog>([](QPrintPreviewDialog& preview) {
        SavePicture(preview, "view-preview");
        EXPECT_EQ(preview.printer()->pageLayout().orientation(), QPageLayout::Landscape);
        preview.reject();
    });
    Send({ID_FILE_PRINT_PREVIEW});
    EXPECT_TRUE(Questions().told.empty());
    EXPECT_TRUE(Painted() == before);
}

TEST_F(Picture, APreviewThatFitsTheWidthComesToRestInEachSize) {
    // Each resize of the pages asks for the next one in a later turn of the event loop.
    class CResizes final : public QObject {
      public:
        int count = 0;

      private:
        bool eventFilter(QObject*, QEvent* event) override {
            count += event->type() == QEvent::Resize;
            return false;
        }
    };
    Show(Steel());
    CDialogScript script;
    script.Expect<QPrintPreviewDialog>([](QPrintPreviewDialog& preview) {
        constexpr int TURNS = 6;
        constexpr int WIDTH = 500;
        CResizes resizes;
        preview.findChild<QGraphicsView*>()->viewport()->installEventFilter(&resizes);
        preview.findChild<QPrintPreviewWidget*>()->fitToWidth();
        // Somewhere between these the page is just as high as its view.
        for (int height = WIDTH / 2; height < WIDTH && !testing::Test::HasFailure(); ++height) {
            preview.resize(WIDTH, height);
            for (int turn = 0; turn < TURNS; ++turn) {
                resizes.count = 0;
                QCoreApplication::processEvents();
            }
            EXPECT_EQ(resizes.count, 0) << "at a height of " << height;
        }
        preview.reject();
    });
    Send({ID_FILE_PRINT_PREVIEW});
}
