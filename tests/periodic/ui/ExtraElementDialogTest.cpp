#include "periodic/ui/TableActions.h"
#include "support/TestServices.h"

#include "periodic/ui/ExtraElementDialog.h"

TEST(ExtraElementDialog, CellsAreCheckedAndUntouchedOnesKeepTheirDigits) {
    CTestServices services;
    const TElementValuePairs before{{6, 0.123456789, 0.0123456}, {7, 1, 0}, {8, 2, 0.5}};
    TElementValuePairs list = before;
    bool isTaken = false;
    CExtraElementDialog dialog(
        nullptr, services, "Concentration, %", 2, true, [&](const TElementValuePairs&) { return isTaken; }, list);
    SavePicture(dialog, "extra-elements");
    QTreeWidget& grid = *dialog.Control<QTreeWidget>(IDC_EXTRA_ELEMENTS_LIST);
    EXPECT_EQ(grid.topLevelItem(0)->text(1), u"0.12");
    EXPECT_EQ(grid.topLevelItem(1)->text(2), u"");

    for (const char* wrong : {"-1", "abc"}) {
        TypeIntoCell(grid, 1, wrong);
        Click(dialog, IDOK);
        EXPECT_NE(BalloonText().find("concentration of N"), std::string::npos) << wrong;
    }
    TypeIntoCell(grid, 1, "");
    grid.topLevelItem(2)->setText(2, QStringLiteral("x"));
    Click(dialog, IDOK);
    EXPECT_NE(BalloonText().find("uncertainty of O"), std::string::npos);
    grid.topLevelItem(2)->setText(2, QStringLiteral(" 0.25"));
    Click(dialog, IDOK);
    EXPECT_TRUE(dialog.isVisible());
    EXPECT_EQ(list, before);

    isTaken = true;
    Click(dialog, IDOK);
    EXPECT_EQ(list, (TElementValuePairs{before[0], {7, 0, 0}, {8, 2, 0.25}}));
}

TEST(ExtraElementDialog, ThePeriodicTableAddsAndRemovesRows) {
    CTestServices services;
    TElementValuePairs list{{29, 0.5, 7}, {26, 1.25, 0}, {28, 3, 0}};
    CSpuriousPeakCompensationDialog dialog(nullptr, services, list);
    dialog.show();
    QTreeWidget& grid = *dialog.Control<QTreeWidget>(IDC_SPURIOUS_PEAKS_LIST);
    TypeIntoCell(grid, 2, "wrong");
    CDialogScript script;
    script.Expect<CPeriodicTable>(IDD_PERIODIC_TABLE, Toggle({26, 104}));
    Click(dialog, IDC_SPURIOUS_PEAKS_CHOOSE);
    SavePicture(dialog, "spurious-peaks");
    EXPECT_EQ(grid.topLevelItem(2)->text(1), u"");
    Click(dialog, IDOK);
    EXPECT_EQ(list, (TElementValuePairs{{28, 0, 0}, {29, 0.5, 0}, {104, 0, 0}}));

    CHideElementsBelowDialog cancelled(nullptr, services, "Limit, %", list);
    SavePicture(cancelled, "hide-elements-below");
    TypeIntoCell(*cancelled.Control<QTreeWidget>(IDC_HIDE_BELOW_LIST), 0, "4");
    Click(cancelled, IDCANCEL);
    EXPECT_EQ(list.front().value, 0);
}
