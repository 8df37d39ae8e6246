#include "reports/StandardsEditor.h"

#include "reports/Ids.h"
#include "support/TestReports.h"

class StandardsEditor : public testing::Test, public CTestReports {
  protected:
    CStandardsEditor Open() { return {standards, Product().Store()}; }
};

TEST_F(StandardsEditor, LimitsThatMakeNoSenseCannotBeLeft) {
    UseStandard("A", {});
    UseStandard("B", {{"Fe", ""}, {"Pb", "< 1"}});
    const struct {
        const char* passed;
        const char* failed;
        const char* unit;
        int text;
        int column;
    } cases[] = {
        {"5-1", "", "%", IDS_BAD_ACCEPTED_LIMITS, 1},
        {"< 1", "x", "%", IDS_BAD_REJECTED_LIMITS, 2},
        {"< 2", "> 1", "%", IDS_LIMITS_OVERLAP, 0},
        {"> 5", "", "mg/l", IDS_BAD_ACCEPTED_LIMITS, 1},
        {"< 0.0005", "> 0.0005", "%", IDS_LIMITS_NEED_DECIMALS, 1}, // rounded, 0.0014 would pass
        {"< 0.05", "> 0.0505", "%", IDS_LIMITS_NEED_DECIMALS, 2},
    };
    for (const auto& [passed, failed, unit, text, column] : cases) {
        CStandardsEditor editor = Open();
        editor.Draft().limits[1] = {82, passed, failed};
        editor.Draft().unit = unit;
        for (const auto& fault : {editor.Select(0), editor.Add(), editor.CommitCurrent()}) {
            ASSERT_TRUE(fault) << passed;
            EXPECT_EQ(std::tuple(fault->row, int{fault->column}, fault->text), std::tuple(1, column, text));
        }
        EXPECT_EQ(editor.CurrentEntry()->standard, standards.Entries()[1].standard);
        EXPECT_EQ(editor.Store().Entries().size(), 2u);
    }
}

TEST_F(StandardsEditor, PrecisionAndUnitThatAreNotOfferedStay) {
    UseStandard("Trace", {{"Pb", "< 0.0000005"}}, "grain/gal", 7);
    standards.SaveStandardsFolder(app.Questions());
    CStandardsEditor editor = Open();
    ASSERT_FALSE(editor.CommitCurrent());
    EXPECT_FALSE(editor.CurrentEntry()->modified);

    editor.Draft().markings[0] = "fine";
    ASSERT_FALSE(editor.CommitCurrent());
    TSpecStandard expected = standards.Entries()[0].standard;
    expected.markings[0] = "fine";
    EXPECT_EQ(editor.CurrentEntry()->standard, expected);
}

TEST_F(StandardsEditor, LimitsStayAsTyped) {
    UseStandard("A", {{"Cr", "16.26 - 18"}, {"Ni", "< 1"}});
    CStandardsEditor editor = Open();
    editor.Draft().precision = 1;
    EXPECT_EQ(editor.CommitCurrent().value().text, IDS_LIMITS_NEED_DECIMALS);
    editor.Draft().precision = 2;
    editor.Draft().limits[0].failed = ">20.5";
    editor.SetElements({LOSS_ON_IGNITION, 24, 26});
    EXPECT_EQ(editor.Draft().limits, (std::vector<CStandardsEditor::TLimitsRow>{{24, "16.26 - 18.00", ">20.5"}, {26}}));
    ASSERT_FALSE(editor.CommitCurrent());
    EXPECT_EQ(editor.CurrentEntry()->standard.elementLimits[0].passed[0], (TLimitInterval{16.26, 18}));
}

TEST_F(StandardsEditor, ProductsKeepARenamedStandard) {
    UseStandard("Gold", {{"Au", "> 58"}});
    UseStandard("Lead", {{"Pb", "< 1"}});
    standards.SaveStandardsFolder(app.Questions());
    CStandardsEditor editor = Open();
    // The titles change places.
    ASSERT_TRUE(editor.Rename("Old lead") && !editor.Select(0) && editor.Rename("Lead") && !editor.Select(1) &&
                editor.Rename("Gold"));
    EXPECT_EQ(editor.TitleNow("Gold"), "Lead");
    EXPECT_EQ(editor.TitleNow("lead"), "Gold");
    EXPECT_EQ(editor.TitleNow("Gone"), "Gone");
    EXPECT_EQ(editor.ChosenTitle(), "Gold");
    ASSERT_TRUE(editor.Delete());
    EXPECT_EQ(editor.ChosenTitle(), "");
}

TEST_F(StandardsEditor, TwoFilesOfOneTitleAreLeftByRenaming) {
    UseStandard("Twin", {{"Pb", "< 1"}});
    standards.SaveStandardsFolder(app.Questions());
    const std::filesystem::path file = standards.Entries()[0].filePath;
    std::filesystem::copy_file(file, file.parent_path() / "Copy.std");
    standards = CSpecStandardStore(file.parent_path());
    standards.LoadStandardsFolder(app.Questions());

    CStandardsEditor editor = Open();
    EXPECT_NE(editor.Select(1).value().refusal.text, "");
    EXPECT_FALSE(editor.Rename("TWIN"));
    editor.Draft().limits[0].passed = "< 2";
    ASSERT_TRUE(editor.Rename("Zinc"));
    EXPECT_EQ(editor.Current(), 1);
    ASSERT_FALSE(editor.Select(0));
    EXPECT_EQ(editor.Store().Entries()[1].standard.elementLimits[0].passed[0].high, 2);

    ASSERT_TRUE(editor.Delete() && editor.Delete());
    EXPECT_EQ(editor.CurrentEntry(), nullptr);
    EXPECT_FALSE(editor.CommitCurrent());
}
