#include "support/TestProgram.h"
#include "support/Windows.h"

#include "acquisition/Ids.h"
#include "acquisition/ui/DiaBar.h"
#include "common/ui/TextProgressCtrl.h"
#include "document/WyvDoc.h"
#include "reports/Ids.h"
#include "reports/ui/ReportDialog.h"
#include "reports/ui/ReportPages.h"
#include "services/CommandIds.h"

// The whole program, through its commands and windows.
class MeasuringTest : public testing::Test {
  protected:
    void SetUp() override { ASSERT_TRUE(program.Start()); }

    CProductSettings& Product() { return program.Services().products.Registry().ActiveProduct()->Settings(); }
    CDiaBar& Bar() { return program.Modules().acquisitionCommands.Bar(); }
    CWyvDoc& Active() { return *program.Modules().spectra.Active(); }
    bool IsIdle() { return program.Modules().measurement.IsIdle(); }
    bool RunUntilLiveTime(double seconds) {
        return program.RunUntil([&] { return Active().GetSpectrum().liveTime >= seconds; });
    }

    CTestProgram program{{"--sample", "steel"}};
    CDialogScript script;
};

TEST_F(MeasuringTest, ANewInstallationMeasuresASteelAndNamesItInTheReport) {
    ASSERT_TRUE(program.Send(ID_MEASURE_START));
    ASSERT_TRUE(RunUntilLiveTime(70));
    EXPECT_TRUE(program.Instrument().IsTubeOn());
    EXPECT_FALSE(program.State(ID_MEASURE_START).enabled);
    EXPECT_NEAR(Bar().Control<CTextProgressCtrl>(IDC_BAR_PROGRESS)->GetPos(), 50, 2);
    EXPECT_EQ(Bar().GetText(IDC_BAR_LIVE_TIME), FormatDuration(Active().GetSpectrum().liveTime));
    Active().RefreshViews();
    program.Idle();
    SavePicture(program.Frame(), "measuring");

    bool isReported = false;
    script.Expect<CReportDialog>(IDD_REPORT, [&](CReportDialog& report) {
        isReported = true;
        EXPECT_FALSE(program.Instrument().IsTubeOn());
        EXPECT_FALSE(program.Instrument().IsShutterOpen());
        EXPECT_NEAR(report.Session().Data().FindTableRow(24)->concentration, 17, 1.5);
        Choose(report, IDC_REPORT_PAGE_CHOICE, static_cast<int>(EReportPage::Alloy));
        EXPECT_NE(report.CurrentPage().GetText(IDC_ALLOY_PAGE_GRADE).find("316"), std::string::npos);
        Type(report, IDC_REPORT_SAMPLE_NAME, "Flange");
        Click(report, IDOK);
    });
    ASSERT_TRUE(program.RunUntil([&] { return isReported && IsIdle(); }));

    const TSpectrum& spectrum = Active().GetSpectrum();
    const TInstrumentState instrument = program.Instrument().State();
    EXPECT_NEAR(spectrum.liveTime, 141, 1);
    EXPECT_NEAR(spectrum.liveTime, instrument.liveTime, 0.01);
    EXPECT_NEAR(spectrum.current, instrument.current, 0.1);
    ASSERT_EQ(spectrum.ChannelCount(), 2048u);
    for (size_t channel = 0; channel < 2047; ++channel)
        ASSERT_EQ(spectrum.counts[channel], instrument.counts[2 * channel] + instrument.counts[2 * channel + 1])
            << channel;
    EXPECT_EQ(Active().GetSampleName(), "Flange");
    EXPECT_EQ(program.Modules().spectra.All().size(), 1u);
    EXPECT_FALSE(program.State(ID_MEASURE_CONTINUE).enabled);
    EXPECT_TRUE(program.State(ID_REPORT).enabled);
    EXPECT_TRUE(program.Questions().told.empty());
}
