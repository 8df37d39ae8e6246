#include "OptionsActions.h"

#include "support/TestServices.h"

#include "common/TextFiles.h"
#include "options/AcidEtchTable.h"
#include "options/ui/AcidEtchCorrDialog.h"
#include "periodic/ui/TableActions.h"

#include <QListWidget>

static constexpr int32_t SILVER = 47;
static constexpr int32_t GOLD = 79;

class AcidEtchDialogTest : public testing::Test {
  protected:
    void Open(const char* unit = "%") {
        dialog.emplace(nullptr, app, table, unit);
        dialog->show();
    }
    QTreeWidget& Ranges() { return *dialog->Control<QTreeWidget>(IDC_ETCH_RANGES); }
    QListWidget& Metals() { return *dialog->Control<QListWidget>(IDC_ETCH_METALS); }

    // The field stays open.
    void TypeCell(int row, int column, const char* text) {
        Q_EMIT Ranges().itemDoubleClicked(Ranges().topLevelItem(row), column);
        Ranges().findChildren<QLineEdit*>().back()->setText(QtText(text));
    }
    void ClickMetal(int row) {
        Metals().setCurrentRow(row);
        QCoreApplication::sendPostedEvents(&*dialog, QEvent::MetaCall);
    }
    void UseFile(int button) {
        script.Expect<QFileDialog>(NameFile(file));
        Click(*dialog, button);
    }

    CTestServices app;
    std::filesystem::path file = app.Folder() / "etch.txt";
    TAcidEtchCorrections table;
    std::optional<CAcidEtchCorrDialog> dialog;
    CDialogScript script;
};

TEST_F(AcidEtchDialogTest, ARangeIsTypedInTheUnitAndExportedAsMassFractions) {
    Open();
    EXPECT_FALSE(IsEnabled(*dialog, IDC_ETCH_EXPORT));
    script.Expect<CPeriodicTable>(IDD_PERIODIC_TABLE, Toggle({GOLD}));
    Click(*dialog, IDC_ETCH_CHOOSE);
    Click(*dialog, IDC_ETCH_ADD);
    int column = 0;
    for (const char* text : {"Std", "50", "60", "52", "62"})
        TypeCell(0, column++, text);
    UseFile(IDC_ETCH_EXPORT);
    EXPECT_EQ(*ReadWholeFile(file), "\xFF\xFE" + Utf16LeBytes("Special.AuEtchCorrection.Use=true\r\n"
                                                              "Special.AuEtchCorrection.Std.From.Min=0.5\r\n"
                                                              "Special.AuEtchCorrection.Std.From.Max=0.6\r\n"
                                                              "Special.AuEtchCorrection.Std.To.Min=0.52\r\n"
                                                              "Special.AuEtchCorrection.Std.To.Max=0.62\r\n"));
    Click(*dialog, IDCANCEL);
    EXPECT_TRUE(table.empty());
}

TEST_F(AcidEtchDialogTest, AMetalWithAWrongCellCannotBeLeft) {
    table = {{SILVER, false, {{"925", {0.91234567891, 0.94}, {0.9, 0.93}}}},
             {GOLD, true, {{"a", {0.57, 0.61}, {0.56, 0.59}}, {"750", {0.74, 0.78}, {0.73, 0.76}}}}};
    TAcidEtchCorrections expected = table;
    Open();
    ClickMetal(1);
    SavePicture(*dialog, "acid-etch");
    for (const auto& [column, wrong, right] :
         {std::tuple(0, "A", "eighteen carat"), {0, "", "eighteen carat"}, {4, "7,7", "77"}}) {
        TypeCell(1, column, wrong);
        ClickMetal(0);
        EXPECT_EQ(Metals().currentRow(), 1) << wrong;
        EXPECT_NE(BalloonText(), "");
        Click(*dialog, IDOK);
        ASSERT_TRUE(dialog->isVisible());
        TypeCell(1, column, right);
    }
    ClickMetal(0);
    Click(*dialog, IDC_ETCH_USE);
    ClickMetal(-1);
    EXPECT_TRUE(Metals().item(0)->isSelected());
    Click(*dialog, IDOK);
    expected[0].Use = true;
    expected[1].Ranges[1].Name = "eighteen ca";
    expected[1].Ranges[1].To.Max = 0.77;
    EXPECT_EQ(table, expected);
}

TEST_F(AcidEtchDialogTest, RangesComeAndGoByKeysUpToTheLimit) {
    table = {{GOLD, true, {{"1", {}, {}}, {"3", {}, {}}}}};
    Open();
    Ranges().setCurrentItem(Ranges().topLevelItem(1));
    QTest::keyClick(&Ranges(), Qt::Key_Insert);
    EXPECT_EQ(Ranges().topLevelItem(1)->text(0), u"2");
    for (int count = 3; count < 13; count++)
        QTest::keyClick(&Ranges(), Qt::Key_Insert);
    EXPECT_EQ(Ranges().topLevelItemCount(), 12);
    EXPECT_FALSE(IsEnabled(*dialog, IDC_ETCH_ADD));
    for (int count = 12; count > 1; count--)
        QTest::keyClick(&Ranges(), Qt::Key_Delete);
    Click(*dialog, IDOK);
    EXPECT_EQ(table, (TAcidEtchCorrections{{GOLD, true, {{"1", {}, {}}}}}));
}

TEST_F(AcidEtchDialogTest, NineMetalsGiveEightAndANotice) {
    table = {{SILVER, false, {{"925", {0.91, 0.94}, {0.9, 0.93}}}}};
    Open();
    script.Expect<CPeriodicTable>(IDD_PERIODIC_TABLE, Toggle({22, 26, 28, 29, 30, 46, 78, GOLD}));
    Click(*dialog, IDC_ETCH_CHOOSE);
    EXPECT_EQ(Metals().count(), 8);
    EXPECT_NE(BalloonText().find("8 metals"), std::string::npos);
    EXPECT_EQ(Metals().currentItem()->text(), u"Ag");
    EXPECT_EQ(Ranges().topLevelItemCount(), 1);
}

TEST_F(AcidEtchDialogTest, AFailedImportLeavesTheTable) {
    table = {{SILVER, true, {}}};
    Open();
    ASSERT_TRUE(WriteUtf16LeFile(file, "Dear Sir"));
    UseFile(IDC_ETCH_IMPORT);
    EXPECT_EQ(app.Questions().told.size(), 1u);
    EXPECT_EQ(Metals().item(0)->text(), u"Ag");

    const TAcidEtchCorrections other = {{GOLD, true, {{"585", {0.57, 0.61}, {0.56, 0.59}}}}};
    ASSERT_TRUE(SaveAcidEtchFile(file, other));
    UseFile(IDC_ETCH_IMPORT);
    Click(*dialog, IDOK);
    EXPECT_EQ(table, other);
}
