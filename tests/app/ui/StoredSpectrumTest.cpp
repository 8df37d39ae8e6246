#include "support/TestProgram.h"
#include "support/Windows.h"

#include "document/WyvDoc.h"
#include "evaluation/Ids.h"
#include "refdata/SimulatedMeasurement.h"
#include "reports/Ids.h"
#include "reports/ui/ReportDialog.h"
#include "reports/ui/ReportPages.h"
#include "services/CommandIds.h"
#include "spectrum/SpectrumFile.h"

TEST(StoredSpectrum, IsOpenedCalibratedQuantifiedAndReported) {
    CTestProgram program;
    const std::filesystem::path file = program.Folder() / "Flange.wyv";
    TSpectrum spectrum = SimulateMeasurement(UsualTubeSetting(), "Fe 68.5 Cr 17 Ni 12 Mo 2.5");
    spectrum.filter = 1;
    spectrum.calibration.energy.c1 *= 1.06; // chromium's line lies far from its place
    ASSERT_TRUE(SaveSpectrumFile(file, spectrum, std::array{24, 26, 28, 42}));
    ASSERT_TRUE(program.Start({file.string()}));
    CWyvDoc* document = program.Modules().spectra.Active();
    ASSERT_TRUE(document);

    CDialogScript script;
    script.Expect(IDD_ENERGY_SCALE, IDC_ENERGY_SCALE_ACCEPT);
    ASSERT_TRUE(program.Send(ID_CALIBRATE_ENERGY_AUTOMATICALLY));

    script.Expect<CReportDialog>(IDD_REPORT, [](CReportDialog& report) {
        const TReportData& data = report.Session().Data();
        EXPECT_NEAR(data.FindTableRow(24)->concentration, 17, 0.5);
        EXPECT_NEAR(data.FindTableRow(42)->concentration, 2.5, 0.2);
        EXPECT_NE(report.GetText(IDC_REPORT_SOURCE).find("Flange.wyv"), std::string::npos);
        Choose(report, IDC_REPORT_PAGE_CHOICE, static_cast<int>(EReportPage::Alloy));
        EXPECT_NE(report.CurrentPage().GetText(IDC_ALLOY_PAGE_GRADE).find("316"), std::string::npos);
        Type(report, IDC_REPORT_SAMPLE_NAME, "Flange 12");
        SavePicture(report, "stored-spectrum-report");
        Click(report, IDOK);
    });
    ASSERT_TRUE(program.Send(ID_ANALYSE_MARKED_ELEMENTS));
    ASSERT_TRUE(document->GetResult());
    EXPECT_EQ(document->GetProperties().sampleName, "Flange 12");
}
