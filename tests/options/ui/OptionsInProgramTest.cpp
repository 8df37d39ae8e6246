#include "OptionsActions.h"

#include "support/TestProgram.h"

#include "common/ui/ColorButton.h"
#include "document/WyvDoc.h"
#include "options/ApplicationOptions.h"
#include "options/ConditionIds.h"
#include "products/ProductSession.h"
#include "reports/Ids.h"
#include "reports/ui/ReportDialog.h"
#include "services/Changes.h"
#include "services/CommandIds.h"
#include "view/ui/WyvView.h"

#include <QListWidget>
#include <QSignalSpy>

#include <map>

class OptionsInProgramTest : public testing::Test {
  protected:
    void SetUp() override { ASSERT_TRUE(program.Start()); }

    void Run(int command, int page, const std::function<void(CDialog&)>& step, int button = IDOK) {
        script.Expect<CSAPrefsDialog>(IDD_OPTIONS, [=](CSAPrefsDialog& dialog) {
            step(Visit(dialog, page));
            SavePicture(dialog, "program-options-" + std::to_string(page));
            Click(dialog, button);
        });
        ASSERT_TRUE(program.Send(command));
    }

    CTestProgram program{{"--sample", "steel"}};
    CSettings& settings = program.Settings();
    CDialogScript script;
};

TEST_F(OptionsInProgramTest, ANewCurrentReachesTheRunningMeasurementWhichBeginsAgain) {
    CWyvDoc& document = *program.Modules().spectra.Active();
    const auto liveTime = [&] { return document.GetSpectrum().liveTime; };
    Run(ID_PRODUCT_OPTIONS_XRAY, IDD_PAGE_XRAY, [](CDialog& page) { Click(page, MAIN_XRAY_CONTROLS.stabilise); });
    ASSERT_TRUE(program.Send(ID_MEASURE_START));
    ASSERT_TRUE(program.RunUntil([&] { return liveTime() > 30; }));

    Run(ID_PRODUCT_OPTIONS_ACQUISITION, IDD_PAGE_ACQUISITION,
        [](CDialog& page) { Type(page, IDC_BOARD_LIVE_TIME, "1000"); });
    EXPECT_GT(liveTime(), 30);
    ASSERT_TRUE(program.RunUntil([&] { return liveTime() > 200; })); // beyond the former limit

    Run(ID_PRODUCT_OPTIONS_XRAY, IDD_PAGE_XRAY, [](CDialog& page) { Type(page, MAIN_XRAY_CONTROLS.current, "17"); });
    EXPECT_EQ(liveTime(), 0);
    ASSERT_TRUE(program.RunUntil([&] { return liveTime() > 0; }));
    EXPECT_LT(liveTime(), 30);
    EXPECT_TRUE(program.Instrument().IsTubeOn());
    EXPECT_NEAR(program.Instrument().State().current, 17, 0.05);
    ASSERT_TRUE(program.Send(ID_MEASURE_STOP));
    EXPECT_FALSE(program.Instrument().IsTubeOn());
}

TEST_F(OptionsInProgramTest, ColoursReachAllViewsOnOkOnly) {
    program.Modules().spectra.New();
    const QList<CWyvView*> views = program.Frame().findChildren<CWyvView*>();
    ASSERT_EQ(views.size(), 2);
    const auto chooseRedGrid = [](CDialog& page) {
        page.Control<QListWidget>(IDC_COLOURS_LIST)->setCurrentRow(static_cast<int>(EDisplayColor::Grid));
        auto* button = page.Control<CColorButton>(IDC_COLOURS_BUTTON);
        EXPECT_EQ(button->GetColor(), QColor(128, 128, 128));
        button->SetColor(Qt::red);
        Q_EMIT button->Selected();
        QWidget* sample = page.Control(IDC_COLOURS_SAMPLE);
        EXPECT_EQ(sample->grab().toImage().pixelColor(0, 1), QColor(Qt::red));
    };
    Run(ID_PROGRAM_OPTIONS, IDD_PAGE_COLOURS, chooseRedGrid, IDCANCEL);
    Run(ID_PROGRAM_OPTIONS, IDD_PAGE_COLOURS, chooseRedGrid);
    for (const CWyvView* view : views)
        EXPECT_EQ(view->Colors()[EDisplayColor::Grid], QColor(Qt::red));
    Run(ID_PROGRAM_OPTIONS, IDD_PAGE_COLOURS, [](CDialog& page) { Click(page, IDC_COLOURS_DEFAULTS); });
    EXPECT_EQ(views[0]->Colors(), DefaultDisplayColors());
}

TEST_F(OptionsInProgramTest, ScalingReachesAllDocumentsWhenItChangesTheirCurves) {
    program.Modules().spectra.New();
    const QSignalSpy rescaled(&program.Services().changes, &CChanges::Scale);
    Run(ID_PROGRAM_OPTIONS, IDD_PAGE_SCALE, [&](CDialog& page) {
        Click(page, IDC_SCALING_ON);
        Click(page, IDC_SCALING_RANGE);
        Type(page, IDC_SCALING_RANGE_FROM, "20");
        Type(page, IDC_SCALING_RANGE_TO, "10");
        for (const int id : {IDC_SCALING_LIVE_TIME, IDC_SCALING_ON}) {
            Click(page, id);
            EXPECT_TRUE(page.IsChecked(IDC_SCALING_ON) && page.IsChecked(IDC_SCALING_RANGE));
        }
        EXPECT_EQ(program.Questions().told.size(), 2u);
        Type(page, IDC_SCALING_RANGE_TO, "20.5");
    });
    EXPECT_EQ(settings.GetText("Scale Properties", "Range To"), "20.500000");
    for (const CWyvDoc* document : program.Modules().spectra.All())
        EXPECT_EQ(document->GetScaleSettings(), (TScaleSettings{true, ERelativeScale::RangeMean, {20, 20.5}, {}}));

    Run(ID_PROGRAM_OPTIONS, IDD_PAGE_SCALE, [](CDialog& page) {
        Click(page, IDC_SCALING_BACKGROUND);
        Type(page, IDC_SCALING_BACKGROUND_TO, "30");
        Click(page, IDC_SCALING_RANGE);
    });
    EXPECT_EQ(ReadScaleSettings(settings).backgroundRange.to, 30);
    EXPECT_EQ(rescaled.size(), 1);
}

TEST_F(OptionsInProgramTest, TheViewPageStoresItsSwitchesAndBringsMessagesBack) {
    ASSERT_TRUE(settings.SetInt("Calibrations", "Show dialogs", 0));
    ASSERT_TRUE(settings.SetInt("DoNotShowAgain", "show: something", 0));
    Run(ID_PROGRAM_OPTIONS, IDD_PAGE_VIEW, [](CDialog& page) {
        Click(page, IDC_SHOWING_LOG_SCALE);
        Click(page, IDC_SHOWING_BARS);
        Click(page, IDC_SHOWING_NAMES);
        Click(page, IDC_SHOWING_LABELS);
        EXPECT_FALSE(IsEnabled(page, IDC_SHOWING_LABEL_BOXES));
    });
    EXPECT_EQ(ReadViewSettings(settings), (TViewSettings{.logScale = true, .showScale = true, .showGrid = true}));
    EXPECT_EQ(program.Modules().spectra.Active()->Comparison().Own().DrawMode, EDrawMode::Bars);
    EXPECT_EQ(settings.GetInt("Calibrations", "Show dialogs"), 0);
    EXPECT_FALSE(settings.ValueNames("DoNotShowAgain").empty());

    ASSERT_TRUE(settings.SetInt("Properties", "Show All Messages", 0));
    Run(ID_PROGRAM_OPTIONS, IDD_PAGE_VIEW, [](CDialog& page) { Click(page, IDC_SHOWING_DEFAULTS); });
    EXPECT_EQ(ReadViewSettings(settings), DefaultViewSettings());
    for (const auto& [section, name] : {std::pair("Properties", "Subtract Background"),
                                        {"Properties", "Not enough errors warning"},
                                        {"Calibrations", "Show dialogs"}})
        EXPECT_EQ(settings.GetInt(section, name), 1) << name;
    EXPECT_TRUE(settings.ValueNames("DoNotShowAgain").empty());
}

// OK in the options, without a change, must not decide what is measured.
class ConfirmedOptionsTest : public testing::TestWithParam<const char*> {
  protected:
    struct TMeasured {
        std::vector<std::pair<int, int>> positions; // filter and collimator of each pass
        std::map<int, double> contents;             // %, of those above 1
    };

    TMeasured Measure() {
        TMeasured measured;
        bool isReported = false;
        script.Expect<CReportDialog>(IDD_REPORT, [&](CReportDialog& report) {
            isReported = true;
            for (const auto& row : report.Session().Data().table.rows)
                if (row.concentration > 1)
                    measured.contents[row.atomicNumber] = row.concentration;
            Click(report, IDOK);
        });
        EXPECT_TRUE(program.Send(ID_MEASURE_START));
        EXPECT_TRUE(program.RunUntil([&] { return isReported && program.Modules().measurement.IsIdle(); }));
        const CWyvDoc* document = program.Modules().spectra.Active();
        for (const CWyvDoc* pass : {document, document->GetTwin()})
            if (pass)
                measured.positions.emplace_back(pass->GetSpectrum().filter - 1, pass->GetSpectrum().collimator - 1);
        const TInstrumentState instrument = program.Instrument().State();
        EXPECT_EQ(std::ranges::count(measured.positions, std::pair(instrument.filter, instrument.collimator)), 1);
        return measured;
    }

    void ConfirmAllPages() {
        script.Expect<CSAPrefsDialog>(IDD_OPTIONS, [](CSAPrefsDialog& dialog) {
            for (const int page : {IDD_PAGE_PROFILE, IDD_PAGE_XRAY, IDD_PAGE_ACQUISITION, IDD_PAGE_PROCESSING,
                                   IDD_PAGE_ADVANCED, IDD_PAGE_ALLOYS})
                Visit(dialog, page);
            Click(dialog, IDOK);
        });
        ASSERT_TRUE(program.Send(ID_PRODUCT_OPTIONS));
    }

    CTestProgram program{{"--model", GetParam()}};
    CDialogScript script;
};

TEST_P(ConfirmedOptionsTest, EachProductMeasuresAndAnalysesASampleAsBefore) {
    ASSERT_TRUE(program.Start());
    CProductSession& products = program.Services().products;
    const std::string aluminium = "Al 90 Zn 5.6 Mg 2.5 Cu 1.9";
    for (const auto& [name, sample] : {std::pair{"Default", aluminium},
                                       {"Light alloys", aluminium},
                                       {"All elements", aluminium},
                                       {"Precious metals", "Au 58.5 Ag 20 Cu 21.5"}}) {
        SCOPED_TRACE(name);
        program.Instrument().Control("sample " + sample);
        ASSERT_TRUE(products.ActivateProduct(name));
        Q_EMIT program.Services().changes.Products();
        const CPropertyStore settings = products.Registry().ActiveSettings().Store();
        const TMeasured before = Measure();
        ConfirmAllPages();
        EXPECT_TRUE(products.Registry().ActiveSettings().Store() == settings);
        const TMeasured after = Measure();
        EXPECT_EQ(after.positions, before.positions);
        EXPECT_GT(before.contents.size(), 0u);
        for (const auto& [element, content] : before.contents)
            EXPECT_NEAR(after.contents.contains(element) ? after.contents.at(element) : 0, content,
                        0.05 * content + 0.5);
    }
}

INSTANTIATE_TEST_SUITE_P(Models, ConfirmedOptionsTest, testing::Values("desktop", "handheld", "old", "camera"),
                         [](const auto& info) { return std::string(info.param); });
