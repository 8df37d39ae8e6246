#include "periodic/ui/TableActions.h"
#include "regression/MethodFixture.h"
#include "support/DialogChecks.h"

#include "platform/ui/NoticeDialogs.h"
#include "platform/ui/UpDown.h"
#include "products/Ids.h"
#include "regression/Ids.h"
#include "regression/MethodTexts.h"
#include "regression/ui/AccuracyControl.h"
#include "regression/ui/MethodControls.h"
#include "regression/ui/MethodWindow.h"
#include "regression/ui/RegressionMethodDlg.h"

#include <QScreen>

namespace {

class MethodWindow : public CMethodFixture {
  protected:
    CDialog& Open() {
        dialog.emplace(nullptr, app.Services(), solver, false);
        dialog->show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&*dialog));
        return *dialog;
    }
    CDialog& OpenSolved() {
        EXPECT_TRUE(app.Settings().SetInt("Regression", "Show Coefficients", 1));
        Click(Open(), IDC_METHOD_SOLVE);
        return *dialog;
    }

    bool IsShown(int id) { return dialog->Control(id)->isVisible(); }
    CAccuracyControl& Plot() { return *dialog->Control<CAccuracyControl>(IDC_METHOD_PLOT); }
    CTermGridCtrl& Grid() { return *dialog->Control<CTermGridCtrl>(IDC_METHOD_TERM_GRID); }

    void Focus(int id) {
        dialog->FocusOn(id);
        QApplication::processEvents();
    }
    void Enter(int id, const char* text) {
        Focus(id);
        Type(*dialog, id, text);
    }
    void ClickRow(int id, int row) {
        auto* list = dialog->Control<QTreeWidget>(id);
        list->setFocus(Qt::MouseFocusReason);
        QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, list->visualItemRect(list->topLevelItem(row)).center());
        QApplication::processEvents();
    }
    std::string Selected() {
        std::string names;
        for (const int id : {IDC_METHOD_ANALYTES, IDC_METHOD_UNCERTIFIED})
            for (const QTreeWidgetItem* item : dialog->Control<QTreeWidget>(id)->selectedItems())
                names += item->text(0).toStdString();
        return names;
    }

    // Those of the settings and commands that the user can reach.
    std::set<int> Reachable() {
        std::set<int> ids;
        for (const int id :
             {IDC_METHOD_DATABASE, IDC_METHOD_BROWSE, IDC_METHOD_USE_FPA, IDC_METHOD_FPA_MODE, IDC_METHOD_NORMALIZE,
              IDC_METHOD_TOTAL, IDC_METHOD_INTENSITY, IDC_METHOD_INTENSITY_MIN, IDC_METHOD_NORM, IDC_METHOD_NORM_MAX,
              IDC_METHOD_USE_AC, IDC_METHOD_TYPE, IDC_METHOD_MAX_TERMS, IDC_METHOD_MAX_TERMS_ARROWS,
              IDC_METHOD_AUTO_TERMS, IDC_METHOD_WEIGHTING, IDC_METHOD_SOLVE})
            if (IsShown(id) && dialog->Control(id)->isEnabled())
                ids.insert(id);
        return ids;
    }

    std::optional<CRegressionMethodDlg> dialog;
};

QPoint PlaceOf(const CAccuracyControl& plot, const char* sample) {
    const TAccuracyPoint& point = *std::ranges::find(plot.Data().points, sample, &TAccuracyPoint::sample);
    const CAccuracyLayout layout(plot.Data(), plot.Side());
    return {qRound(layout.X(point.certified)), qRound(layout.Y(point.calculated))};
}

QColor ColourOf(CAccuracyControl& plot, const char* sample) {
    const QImage picture = plot.grab().toImage();
    return picture.pixelColor(PlaceOf(plot, sample) * picture.devicePixelRatio());
}

std::set<int> With(std::set<int> ids, std::set<int> more) {
    ids.merge(more);
    return ids;
}

} // namespace

TEST_F(MethodWindow, AClickLeavesAnOutlierOutAndOkFitsWithoutIt) {
    CDialog& window = OpenSolved();
    SavePicture(window, "method-solved");
    EXPECT_TRUE(IsShown(IDC_METHOD_ALL_SAMPLES_USED));
    EXPECT_FALSE(IsShown(IDC_METHOD_NO_RESULT));
    EXPECT_EQ(window.GetText(IDC_METHOD_WORST_LINE), "Worst, Copper:");
    EXPECT_EQ(window.GetText(IDC_METHOD_ERROR_RMS), "0.500 %");
    EXPECT_EQ(ColourOf(Plot(), OUTLIER), QColor(Qt::red));
    EXPECT_EQ(ColourOf(Plot(), "S0"), QColor(Qt::yellow));

    QTest::mouseClick(&Plot(), Qt::LeftButton, {}, PlaceOf(Plot(), OUTLIER));
    EXPECT_EQ(ColourOf(Plot(), OUTLIER), QColor(96, 96, 96));
    EXPECT_TRUE(IsShown(IDC_METHOD_SAMPLES_EXCLUDED));
    SavePicture(window, "method-excluded");
    Click(window, IDC_METHOD_USE_ALL_SAMPLES);
    EXPECT_TRUE(IsShown(IDC_METHOD_ALL_SAMPLES_USED));

    QTest::mouseClick(&Plot(), Qt::LeftButton, {}, PlaceOf(Plot(), OUTLIER));
    ClickRow(IDC_METHOD_ANALYTES, 2);
    EXPECT_TRUE(IsShown(IDC_METHOD_ALL_SAMPLES_USED));
    Click(window, IDOK);

    Open();
    ClickRow(IDC_METHOD_ANALYTES, 1);
    EXPECT_EQ(Grid().horizontalHeaderItem(4)->text().toStdString(), "Copper");
    EXPECT_EQ(Grid().item(4, 5)->text().toStdString(), "5.000e-01");
    EXPECT_EQ(Grid().item(5, 4)->text().toStdString(), "5.000e-01");
    EXPECT_TRUE(IsShown(IDC_METHOD_SAMPLES_EXCLUDED));
}

TEST_F(MethodWindow, ADoubleClickBesideThePointsOpensTheLargePlot) {
    Stored().AddExclusion(CU, OUTLIER);
    OpenSolved();
    CDialogScript script;
    QTest::mouseDClick(&Plot(), Qt::LeftButton, {}, {4, 15}); // on the mark at the end of an axis
    script.Expect<CAccuracyControlDlg>(IDD_ACCURACY, [&](CAccuracyControlDlg& large) {
        SavePicture(large, "method-large-plot");
        EXPECT_EQ(large.windowTitle().toStdString(), "Accuracy: Cu");
        EXPECT_EQ(large.GetText(IDC_ACCURACY_FORMULA).substr(0, 16), "C(Cu) = +1*i(Zn)");
        EXPECT_GT(large.Plot().Side(), Plot().Side());
        EXPECT_TRUE(large.screen()->availableGeometry().contains(large.frameGeometry()));
        QTest::mouseClick(&large.Plot(), Qt::LeftButton, {}, PlaceOf(large.Plot(), OUTLIER));
        EXPECT_EQ(ColourOf(large.Plot(), OUTLIER), QColor(Qt::red));
        Click(large, IDCANCEL);
    });
    QTest::mouseDClick(&Plot(), Qt::LeftButton, {}, {40, 30});
    EXPECT_TRUE(IsShown(IDC_METHOD_ALL_SAMPLES_USED));
}

TEST_F(MethodWindow, ControlsFollowMethodElementAndBasis) {
    const std::set<int> method = {IDC_METHOD_DATABASE, IDC_METHOD_BROWSE, IDC_METHOD_USE_FPA, IDC_METHOD_NORMALIZE};
    const std::set<int> element =
        With(method, {IDC_METHOD_TYPE, IDC_METHOD_WEIGHTING, IDC_METHOD_USE_AC, IDC_METHOD_SOLVE});
    const std::set<int> input = With(element, {IDC_METHOD_INTENSITY, IDC_METHOD_NORM});
    const std::set<int> analyte =
        With(input, {IDC_METHOD_MAX_TERMS, IDC_METHOD_MAX_TERMS_ARROWS, IDC_METHOD_AUTO_TERMS});
    product.SetACReferenceSample(CStandardSample("Reference"));
    CDialog& window = Open();
    EXPECT_EQ(Reachable(), analyte);
    EXPECT_EQ(window.GetText(IDC_METHOD_INPUT_GROUP), "Input from Copper");

    Choose(window, IDC_METHOD_INTENSITY, 2);
    Choose(window, IDC_METHOD_NORM, 3);
    Click(window, IDC_METHOD_NORMALIZE);
    EXPECT_EQ(Reachable(), With(analyte, {IDC_METHOD_INTENSITY_MIN, IDC_METHOD_NORM_MAX, IDC_METHOD_TOTAL}));
    SavePicture(window, "method-compact");
    ExpectWhole(window, "with energy windows");
    Click(window, IDC_METHOD_NORMALIZE);

    ClickRow(IDC_METHOD_UNCERTIFIED, 1);
    EXPECT_EQ(Selected(), "Iron");
    EXPECT_EQ(Reachable(), input);
    Click(window, IDC_METHOD_USE_FPA);
    EXPECT_EQ(Reachable(), With(element, {IDC_METHOD_FPA_MODE}));
    EXPECT_TRUE(IsShown(IDC_METHOD_FPA_INTENSITY) && IsShown(IDC_METHOD_FPA_NORM));
    SavePicture(window, "method-fpa");

    Choose(window, IDC_METHOD_NAME, 0);
    EXPECT_EQ(Reachable(), (std::set<int>{IDC_METHOD_AUTO_TERMS, IDC_METHOD_SOLVE}));
    QTest::keyClick(window.Control<QComboBox>(IDC_METHOD_NAME), Qt::Key_X);
    EXPECT_EQ(window.GetText(IDC_METHOD_NAME), DEFAULT_METHOD);
    EXPECT_EQ(product.FindMethod("Method_1")->Norm[CU], NORM_GROSS);
    Choose(window, IDC_METHOD_NAME, 1);
    EXPECT_EQ(Selected(), "Iron");
    EXPECT_TRUE(window.IsChecked(IDC_METHOD_USE_FPA));

    product.ChangeElements({});
    EXPECT_EQ(Open().GetText(IDC_METHOD_INPUT_GROUP), "Input from x");
    EXPECT_EQ(Reachable(), With(method, {IDC_METHOD_FPA_MODE}));
}

TEST_F(MethodWindow, AnImportedMethodSaysSoAndOffersNoSettingThatItsModelIgnores) {
    const TEceRegression model{.Input = EEceInput::FpaOutput,
                               .Unit = "%",
                               .Analytes = {{.AtomicNumber = CU.AtomicNumber(), .Cells = {{CU.AtomicNumber(), 0, 1}}}}};
    AddMethod(product, "Imported");
    Stored().SetEceRegression(model);
    Stored().AutoTerms.fill(false);
    product.SelectMethod("Method_1");
    product.SetACReferenceSample(CStandardSample("Reference"));
    ASSERT_TRUE(app.Settings().SetInt("Regression", "Show Coefficients", 1));

    CDialog& window = Open();
    Choose(window, IDC_METHOD_NAME, 2);
    EXPECT_EQ(window.GetText(IDC_METHOD_NO_RESULT), LoadText(IDS_METHOD_IMPORTED));
    EXPECT_FALSE(IsShown(IDC_METHOD_ALL_SAMPLES_USED));
    EXPECT_EQ(Reachable(),
              (std::set<int>{IDC_METHOD_DATABASE, IDC_METHOD_BROWSE, IDC_METHOD_FPA_MODE, IDC_METHOD_USE_AC}));
    SavePicture(window, "method-imported");
    ExpectWhole(window, "with an imported method");
    Click(window, IDOK);
    EXPECT_EQ(Stored().Name, "Imported");
    EXPECT_EQ(Stored().EceRegression, model);
    EXPECT_TRUE(Stored().BaseModelOnFpaResults && !Stored().Fit);
}

// Another method would store this one, which Cancel cannot take back.
TEST_F(MethodWindow, TheWheelChoosesNoOtherMethod) {
    QWheelEvent turn({}, {}, {}, {0, 120}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    QApplication::sendEvent(Open().Control(IDC_METHOD_NAME), &turn);
    EXPECT_EQ(Stored().Name, "Method_1");
}

TEST_F(MethodWindow, AWrongNumberIsReportedOnceAndKeepsTheUserAtItsField) {
    CDialog& window = OpenSolved();
    Enter(IDC_METHOD_MAX_TERMS, "8");
    EXPECT_TRUE(IsShown(IDC_METHOD_NO_RESULT) && Plot().Data().points.empty());
    const std::function<void()> ways[] = {[&] { ClickRow(IDC_METHOD_UNCERTIFIED, 0); }, [&] { Focus(IDC_METHOD_TYPE); },
                                          [&] { Click(window, IDOK); }, [&] { Choose(window, IDC_METHOD_NAME, 0); }};
    for (const auto& leave : ways) {
        leave();
        QApplication::processEvents();
        EXPECT_EQ(Told(), std::vector<int>{IDS_METHOD_TERMS_OUT_OF_RANGE});
        EXPECT_EQ(window.focusWidget(), window.Control(IDC_METHOD_MAX_TERMS));
        EXPECT_EQ(Selected(), "Copper");
        EXPECT_EQ(window.GetText(IDC_METHOD_NAME), "Method_1");
        EXPECT_TRUE(window.isVisible());
    }

    Enter(IDC_METHOD_MAX_TERMS, "6");
    window.Control<CUpDown>(IDC_METHOD_MAX_TERMS_ARROWS)->stepBy(1);
    EXPECT_EQ(window.GetText(IDC_METHOD_MAX_TERMS), "7");
    Click(window, IDC_METHOD_NORMALIZE);
    Enter(IDC_METHOD_TOTAL, "12.5");
    Focus(IDC_METHOD_TYPE);
    EXPECT_EQ(window.GetText(IDC_METHOD_TOTAL), "12.5000");

    Enter(IDC_METHOD_TOTAL, "x");
    Focus(IDCANCEL);
    Click(window, IDCANCEL);
    EXPECT_TRUE(Told().empty());
    EXPECT_TRUE(Stored().IsCalibrated());
}

TEST_F(MethodWindow, TheWarningOfMissingUncertaintiesEndsOnlyByItsButton) {
    CCustomWarningDlg warning(SafeFormat(LoadText(IDS_SOLVE_ERRORS_MISSING), "Nickel, Copper, Zinc"), nullptr);
    SavePicture(warning, "uncertainties-missing");
    QTest::keyClick(&warning, Qt::Key_Escape);
    EXPECT_TRUE(warning.isVisible());
    Click(warning, IDC_CUSTOM_WARNING_BOX);
    Click(warning, IDOK);
    EXPECT_FALSE(warning.isVisible());
    EXPECT_TRUE(warning.IsBoxChecked());
}

TEST_F(MethodWindow, OfTwoWrongNumbersOnlyTheOneThatWasLeftIsReported) {
    CDialog& window = OpenSolved();
    Click(window, IDC_METHOD_NORMALIZE);
    Enter(IDC_METHOD_MAX_TERMS, "8");
    Focus(IDCANCEL);
    Enter(IDC_METHOD_TOTAL, "x");
    Focus(IDC_METHOD_MAX_TERMS);
    QApplication::processEvents();
    EXPECT_EQ(Told().size(), 1u);
    EXPECT_EQ(window.focusWidget(), window.Control(IDC_METHOD_TOTAL));
}

TEST_F(MethodWindow, ATypedNameRenamesAndNeverChoosesAnotherMethod) {
    CDialog& window = Open();
    Enter(IDC_METHOD_NAME, DEFAULT_METHOD);
    Focus(IDC_METHOD_TYPE);
    EXPECT_EQ(Told(), std::vector<int>{IDS_METHOD_NAME_TAKEN});
    EXPECT_EQ(window.GetText(IDC_METHOD_NAME), "Method_1");
    EXPECT_EQ(Stored().Name, "Method_1");

    Enter(IDC_METHOD_NAME, "Def");
    QTest::keyClick(window.Control(IDC_METHOD_NAME), Qt::Key_Return);
    EXPECT_EQ(window.result(), IDOK);
    EXPECT_EQ(Stored().Name, "Def");
    EXPECT_EQ(product.Methods().size(), 2u);
}

TEST_F(MethodWindow, TheGridIsClickedSortedAndRemembered) {
    CDialog& window = Open();
    const int compact = window.height();
    EXPECT_FALSE(IsShown(IDC_METHOD_TERM_GRID));
    Click(window, IDC_METHOD_LAYOUT);
    EXPECT_GT(window.height(), compact);
    Click(window, IDC_METHOD_AUTO_TERMS);
    const QRect cell = Grid().visualItemRect(Grid().item(0, 4));
    QTest::mouseClick(Grid().viewport(), Qt::LeftButton, {}, {cell.left() + 8, cell.center().y()});
    Grid().setCurrentCell(4, 4);
    QTest::keyClick(&Grid(), Qt::Key_Space);
    SavePicture(window, "method-manual");
    Click(window, IDC_METHOD_SOLVE);
    EXPECT_EQ(Stored().TermMatrices[CU].Count(), 2);
    EXPECT_TRUE(Stored().TermMatrices[CU].Allows(29, 0) && Stored().TermMatrices[CU].Allows(29, 29));
    Click(window, IDC_METHOD_SORT);
    EXPECT_EQ(Grid().verticalHeaderItem(1)->text().toStdString(), "Copper");
    Click(window, IDCANCEL);

    Open();
    EXPECT_EQ(Grid().verticalHeaderItem(1)->text().toStdString(), "Copper");
    Click(*dialog, IDC_METHOD_LAYOUT);
    EXPECT_EQ(dialog->height(), compact);
}

TEST_F(MethodWindow, BrowsingOffersAnotherChoiceAndOnlyCorrectedDataDiscardFits) {
    const std::filesystem::path other = CopyDatabase("Other.mdb");
    const std::filesystem::path junk = app.Folder() / "Junk.mdb";
    std::ofstream(junk) << "This is no database, although it can be written.";
    ASSERT_TRUE(solver.Solve());
    app.Questions().answers = {{IDS_METHOD_BROWSED_DATABASE_UNUSABLE, {EAnswer::Yes}},
                               {IDS_ASK_DISCARD_CALIBRATIONS, {EAnswer::Ok}}};
    CDialogScript script;
    script.Expect(IDD_METHOD, [&](CDialog& window) {
        Click(window, IDC_METHOD_BROWSE);
        EXPECT_EQ(window.GetText(IDC_METHOD_DATABASE), other.string());
        EXPECT_EQ(session.Database().GetPath(), other);
        Choose(window, IDC_METHOD_DATABASE, 1);
        EXPECT_EQ(session.Database().GetPath(), DefaultDatabase());
        Click(window, IDC_METHOD_PERIODIC_TABLE);
        EXPECT_TRUE(product.CurrentMethod()->IsCalibrated());
        Click(window, IDC_METHOD_PERIODIC_TABLE);
        EXPECT_FALSE(product.CurrentMethod()->IsCalibrated());
        Choose(window, IDC_METHOD_NAME, 0);
        Click(window, IDCANCEL);
    });
    script.Expect<QFileDialog>(NameFile(junk)).Expect<QFileDialog>(NameFile(other));
    script.Expect<CPeriodicTable>(IDD_PERIODIC_TABLE, Toggle({13}));
    script.Expect<CPeriodicTable>(IDD_PERIODIC_TABLE, [](CPeriodicTable& table) {
        table.SetCurrentElement(26);
        Click(table, IDC_PERIODIC_SHOW_COEFFICIENTS);
        Type(table, IDC_PERIODIC_COEFFICIENT, "2");
        Click(table, IDC_PERIODIC_APPLY);
        Click(table, IDOK);
    });

    const TMethodWindowResult result = ShowMethodWindow(nullptr, app, solver, false);
    EXPECT_TRUE(result.methodSwitched && !result.accepted);
    EXPECT_EQ(app.Questions().asked.at(0), IDS_METHOD_BROWSED_DATABASE_UNUSABLE);
    EXPECT_FALSE(product.FindIntensities("S0", DEFAULT_METHOD));
    EXPECT_EQ(product.GetElements().size(), 5u);
}
