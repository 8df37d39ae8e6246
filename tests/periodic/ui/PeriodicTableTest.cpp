#include "periodic/ui/TableActions.h"
#include "support/TestSpectra.h"

#include "common/FindBy.h"
#include "periodic/ui/PeriodicCommands.h"
#include "platform/ui/CommandRouter.h"
#include "services/CommandIds.h"
#include "xraydata/Symbols.h"

#include <QScrollBar>

static constexpr int32_t IRON = 26;

class PeriodicTable : public testing::Test {
  protected:
    void Open(int32_t element = 0) {
        table.emplace(nullptr, services, selection);
        table->show();
        if (element != 0)
            table->SetCurrentElement(element);
        QApplication::processEvents();
    }
    void Press(Qt::Key key) { QTest::keyClick(table->focusWidget(), key); }

    QTreeWidget& List(int id = IDC_PERIODIC_LINES) { return *ReachableControl<QTreeWidget>(*table, id); }
    QTreeWidgetItem* Row(const char* name, int id = IDC_PERIODIC_LINES) {
        return List(id).findItems(QtText(name), Qt::MatchExactly).value(0);
    }
    void DoubleClick(QTreeWidgetItem* row) {
        ASSERT_TRUE(row);
        QWidget* rows = row->treeWidget()->viewport();
        const QPoint middle = row->treeWidget()->visualItemRect(row).center();
        QTest::mouseClick(rows, Qt::LeftButton, {}, middle);
        QTest::mouseDClick(rows, Qt::LeftButton, {}, middle);
        QApplication::processEvents();
    }
    void EditLine(const char* name, std::function<void(CDialog&)> step) {
        script.Expect(IDD_XRAY_LINE, std::move(step));
        DoubleClick(Row(name));
    }
    bool IsRed(const char* line, int column) {
        const QColor color = Row(line)->foreground(column).color();
        return color.red() > color.green() + 100;
    }
    std::string DatabaseBytes() { return *ReadWholeFile(database.GetPath()); }
    TXRayDataSet DataSet() { return (*database.GetXrayData())->Usual; }

    CTestServices services;
    CReferenceDatabase& database = services.Services().products.Database();
    CDialogScript script;
    TElementSelection selection;
    std::optional<CPeriodicTable> table;
};

TEST_F(PeriodicTable, KeysMoveAndSelectAndEscapeKeepsTheSelection) {
    selection.elements = {5, IRON, 201};
    Open();
    Press(Qt::Key_Right); // nothing has been clicked yet: hydrogen
    Press(Qt::Key_Right);
    Press(Qt::Key_Space);
    table->SetCurrentElement(57);
    for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Down, Qt::Key_Right, Qt::Key_Up, Qt::Key_Space, Qt::Key_Escape})
        Press(key);
    EXPECT_FALSE(table->isVisible());
    EXPECT_EQ(selection.elements, (TElementList{2, 5, IRON, 104}));
    EXPECT_TRUE(selection.selectionChanged);

    Open();
    EXPECT_TRUE(table->IsCurrentElement(104));
    const auto click = [&] { QTest::mouseClick(table->findChildren<CElBut*>().at(103), Qt::LeftButton); };
    click();
    EXPECT_TRUE(table->IsElementSelected(104)) << "the first click";
    click();
    EXPECT_FALSE(table->IsElementSelected(104));
    click();
    Click(*table, IDOK);
    EXPECT_FALSE(selection.IsModified());
}

TEST_F(PeriodicTable, TheListsHaveKeysAndARightButtonToo) {
    Open(IRON);
    List().setFocus();
    List().setCurrentItem(Row("KA2"));
    services.Questions().answers = {{IDS_ASK_LEAVE_OUT_MAIN_LINE, {EAnswer::Ok}}};
    Press(Qt::Key_Down);
    Press(Qt::Key_Space);
    QApplication::processEvents();
    EXPECT_TRUE(table->IsCurrentElement(IRON));
    EXPECT_EQ(Row("KA1")->checkState(0), Qt::Unchecked);
    EXPECT_EQ(List().currentItem(), Row("KA1"));
    script.Expect(IDD_XRAY_LINE, IDCANCEL);
    Press(Qt::Key_F2);
    QApplication::processEvents();

    const QRect row = List().visualItemRect(Row("KA1"));
    QTest::mouseClick(List().viewport(), Qt::RightButton, {}, {row.left() + row.height() / 2, row.center().y()});
    QApplication::processEvents();
    EXPECT_EQ(Row("KA1")->checkState(0), Qt::Checked);
}

TEST_F(PeriodicTable, ATypedCoefficientIsStoredWhenTheUserSaysSo) {
    const auto type = [this](const char* text) {
        Type(*table, IDC_PERIODIC_COEFFICIENT, text);
        table->Control(IDC_PERIODIC_COEFFICIENT)->setFocus();
    };
    const auto coefficient = [&](int32_t number) { return DataSet().FindElement(number)->ConcCoef; };
    Open(IRON);
    Click(*table, IDC_PERIODIC_SHOW_COEFFICIENTS);
    type("1.5");
    Press(Qt::Key_Return);
    ASSERT_TRUE(table->isVisible());
    type("2.5"); // and goes on
    table->SetCurrentElement(28);
    type("x");
    Click(*table, IDOK);
    EXPECT_TRUE(table->isVisible());
    type("3.5");
    Click(*table, IDOK);
    EXPECT_FALSE(table->isVisible());
    EXPECT_EQ(coefficient(IRON), 1.5);
    EXPECT_EQ(coefficient(28), 3.5);
}

TEST_F(PeriodicTable, ColumnsMakeRoomForAScrollBar) {
    for (const int32_t element : {82, IRON, 82}) { // only lead has one
        Open(element);
        EXPECT_FALSE(List().horizontalScrollBar()->isVisible());
        Click(*table, IDOK);
    }
}

TEST_F(PeriodicTable, ShowsTheDataOfAnElementAndOpensAsItWasLeft) {
    selection.elements = {24, IRON, 28, 42};
    Open();
    SavePicture(*table, "periodic-empty");
    const QSize size = table->size();
    table->SetCurrentElement(82);
    SavePicture(*table, "periodic-lines");
    List().setColumnWidth(0, 123);
    List().scrollToItem(List().topLevelItem(3), QAbstractItemView::PositionAtTop);
    Click(*table, IDC_PERIODIC_SHOW_PROPERTIES);
    SavePicture(*table, "periodic-properties");
    EXPECT_EQ(Row("Analytical series", IDC_PERIODIC_PROPERTIES)->text(1), u"L");
    EXPECT_EQ(table->size(), size);
    Click(*table, IDOK);

    Open();
    EXPECT_EQ(table->GetText(IDC_PERIODIC_NAME), "Lead");
    EXPECT_TRUE(List(IDC_PERIODIC_PROPERTIES).isVisible());
    Click(*table, IDC_PERIODIC_SHOW_LINES);
    QApplication::processEvents();
    EXPECT_EQ(List().columnWidth(0), 123);
    EXPECT_EQ(List().indexAt({0, 0}).row(), 3);
    Click(*table, IDC_PERIODIC_SHOW_PROPERTIES);
    table->SetCurrentElement(LIGHT_BALANCE);
    EXPECT_EQ(List(IDC_PERIODIC_PROPERTIES).topLevelItemCount(), 0);
    Click(*table, IDC_PERIODIC_SHOW_COEFFICIENTS);
    SavePicture(*table, "periodic-balance");
    EXPECT_FALSE(table->Control(IDC_PERIODIC_STRANGER)->isVisible() || table->GetElementStranger(LIGHT_BALANCE));
    EXPECT_TRUE(table->Control(IDC_PERIODIC_STRANGER_VALUE)->isVisible());

    const std::string before = DatabaseBytes();
    Click(*table, IDC_PERIODIC_APPLY);
    Click(*table, IDOK);
    EXPECT_TRUE(DatabaseBytes() == before && !selection.IsModified());
}

TEST_F(PeriodicTable, ACorrectedLineIsRedAndUsedUntilItIsRestored) {
    const double original = DataSet().FindLine(IRON, LINE_KA1)->Energy;
    Open(IRON);
    EditLine("KA1", [](CDialog& dialog) {
        EXPECT_EQ(dialog.GetText(IDC_XRAY_LINE_ENERGY), "6.4039");
        EXPECT_FALSE(dialog.Control(IDC_XRAY_LINE_RESTORE)->isEnabled());
        Type(dialog, IDC_XRAY_LINE_ENERGY, "1e39");
        Click(dialog, IDOK);
        EXPECT_EQ(dialog.focusWidget(), dialog.Control(IDC_XRAY_LINE_ENERGY));
        EXPECT_NE(BalloonText().find(LoadText(IDS_NEED_NUMBER_FROM_ZERO)), std::string::npos);
        Type(dialog, IDC_XRAY_LINE_ENERGY, "6.5");
        SavePicture(dialog, "periodic-line-editor");
        Click(dialog, IDOK);
    });
    EXPECT_TRUE(IsRed("KA1", 1));
    Click(*table, IDOK);
    EXPECT_TRUE(selection.linesEdited && !selection.selectionChanged);
    EXPECT_EQ(DataSet().FindLine(IRON, LINE_KA1)->Energy, 6.5);

    Open();
    SavePicture(*table, "periodic-corrected");
    EXPECT_TRUE(IsRed("KA1", 1) && !IsRed("KA1", 2) && !IsRed("KA2", 1));
    EditLine("KA1", [](CDialog& dialog) {
        Click(dialog, IDC_XRAY_LINE_RESTORE);
        Click(dialog, IDOK);
    });
    EXPECT_FALSE(IsRed("KA1", 1));
    EXPECT_EQ(DataSet().FindLine(IRON, LINE_KA1)->Energy, original);
    EXPECT_TRUE(std::filesystem::is_empty(DatabaseEditsFolder()));
}

TEST_F(PeriodicTable, IntensitiesFollowACorrectedLineAlsoWhenTheProgramEndsUnderTheTable) {
    const double before = DataSet().FindLine(IRON, LINE_KB1)->Intensity;
    script.Expect<CPeriodicTable>(IDD_PERIODIC_TABLE, [&](CPeriodicTable& dialog) {
        dialog.SetCurrentElement(IRON);
        script.Expect(IDD_XRAY_LINE, [](CDialog& line) {
            Type(line, IDC_XRAY_LINE_PROBABILITY, "30");
            Click(line, IDOK);
        });
        auto* lines = ReachableControl<QTreeWidget>(dialog, IDC_PERIODIC_LINES);
        DoubleClick(lines->findItems(QtText("KA1"), Qt::MatchExactly).value(0));
        dialog.hide(); // ends its loop without a button, as QCoreApplication::exit does
    });
    EXPECT_TRUE(ChooseElements(nullptr, services, {}).linesEdited);
    EXPECT_GT(DataSet().FindLine(IRON, LINE_KB1)->Intensity, before * 1.5);
}

TEST_F(PeriodicTable, OnlyACopyOfALineCanBeDeleted) {
    Open(IRON);
    services.Questions().answers = {{IDS_ASK_COPY_LINE, {EAnswer::Ok}}, {IDS_ASK_DELETE_LINE, {EAnswer::Ok}}};
    EditLine("KA1", [](CDialog& dialog) {
        EXPECT_FALSE(dialog.Commands().Send(ID_XRAY_LINE_DELETE));
        EXPECT_TRUE(dialog.Commands().Send(ID_XRAY_LINE_COPY));
        EXPECT_EQ(dialog.GetText(IDC_XRAY_LINE_TITLE), "Fe-KAx1");
        Click(dialog, IDOK);
    });
    EditLine("KAx1", [](CDialog& dialog) { EXPECT_TRUE(dialog.Commands().Send(ID_XRAY_LINE_DELETE)); });
    EXPECT_TRUE(Row("KA1") && !Row("KAx1"));
}

TEST_F(PeriodicTable, ChangedPropertiesHoldForTheNextAnalysis) {
    const int32_t lastByK = database.GetLineLimits().KLBoundaryZ;
    Open(IRON);
    services.Questions().answers = {{IDS_ASK_LEAVE_OUT_MAIN_LINE, {EAnswer::Cancel}}};
    Row("KA1")->setCheckState(0, Qt::Unchecked); // would take iron out of every analysis
    QApplication::processEvents();
    EXPECT_EQ(Row("KA1")->checkState(0), Qt::Checked);
    Row("KB1")->setCheckState(0, Qt::Unchecked);
    QApplication::processEvents();

    Click(*table, IDC_PERIODIC_SHOW_PROPERTIES);
    script.Expect(IDD_OXIDE, [](CDialog& dialog) {
        Type(dialog, IDC_OXIDE_NAME, "Rust");
        Type(dialog, IDC_OXIDE_FORMULA, "Al2O3");
        Click(dialog, IDOK);
        EXPECT_NE(BalloonText().find("does not contain Fe"), std::string::npos);
        Type(dialog, IDC_OXIDE_FORMULA, "Fe2O3");
        SavePicture(dialog, "periodic-compound");
        Click(dialog, IDOK);
    });
    DoubleClick(Row("Name of the compound", IDC_PERIODIC_PROPERTIES));
    EXPECT_EQ(Row("Formula of the compound", IDC_PERIODIC_PROPERTIES)->text(1), u"Fe2O3");
    script.Expect(IDD_KLEAD, [](CDialog& dialog) {
        EXPECT_TRUE(dialog.GetText(IDC_KLEAD_K).starts_with("K lines (6.391 - 7."));
        SavePicture(dialog, "periodic-series");
        Click(dialog, IDC_KLEAD_L);
        Click(dialog, IDOK);
    });
    DoubleClick(Row("Analytical series", IDC_PERIODIC_PROPERTIES));
    DoubleClick(Row("Density", IDC_PERIODIC_PROPERTIES));

    Click(*table, IDC_PERIODIC_SHOW_COEFFICIENTS);
    const bool wasStranger = table->GetElementStranger(IRON);
    Click(*table, IDC_PERIODIC_STRANGER);
    Type(*table, IDC_PERIODIC_COEFFICIENT, "-1");
    Click(*table, IDC_PERIODIC_APPLY);
    EXPECT_EQ(table->GetElementStranger(IRON), wasStranger);
    Type(*table, IDC_PERIODIC_COEFFICIENT, " 2 ");
    Click(*table, IDC_PERIODIC_APPLY);
    EXPECT_NE(table->GetElementStranger(IRON), wasStranger);
    SavePicture(*table, "periodic-coefficients");
    Click(*table, IDOK);

    EXPECT_TRUE(selection.linesEdited && selection.chemistryEdited);
    const TXRayDataSet dataSet = DataSet();
    EXPECT_FALSE(dataSet.FindLine(IRON, LINE_KB1)->Used);
    EXPECT_EQ(*dataSet.FindElement(IRON), (TXRayElement{IRON, SERIES_L, 2}));
    EXPECT_EQ(database.GetElementAssocPrint(IRON), "Rust");
    EXPECT_LT(database.GetLineLimits().KLBoundaryZ, lastByK);
}

TEST_F(PeriodicTable, WithoutTheRightNothingChanges) {
    services.Services().rights.SetRightGranted(EAccessRight::XrayDatabase, false);
    const std::string before = DatabaseBytes();
    Open(IRON);
    DoubleClick(Row("KA1"));
    Row("KB1")->setCheckState(0, Qt::Unchecked);
    QApplication::processEvents();
    EXPECT_EQ(Row("KB1")->checkState(0), Qt::Checked);
    Click(*table, IDC_PERIODIC_SHOW_PROPERTIES);
    DoubleClick(Row("Analytical series", IDC_PERIODIC_PROPERTIES));
    DoubleClick(Row("Name of the compound", IDC_PERIODIC_PROPERTIES));
    Click(*table, IDC_PERIODIC_SHOW_COEFFICIENTS);
    Type(*table, IDC_PERIODIC_COEFFICIENT, "2");
    Click(*table, IDC_PERIODIC_APPLY);
    Click(*table, IDOK);
    EXPECT_EQ(services.Passwords().prompts.size(), 5u);
    EXPECT_FALSE(selection.IsModified());
    EXPECT_TRUE(DatabaseBytes() == before);
}

TEST_F(PeriodicTable, SavesAndLoadsSelections) {
    const auto useFile = [&](int button, const char* name) {
        script.Expect(NameFile(services.Folder() / name));
        Click(*table, button);
    };
    selection.elements = {IRON, 28};
    Open();
    useFile(IDC_PERIODIC_SAVE, "steel");
    Click(*table, IDC_PERIODIC_CLEAR);
    table->SetElementSelected(29, true);
    ASSERT_TRUE(ReplaceWholeFile(services.Folder() / "cut.sel", "\2"));
    useFile(IDC_PERIODIC_LOAD, "cut.sel");
    EXPECT_EQ(services.Questions().told.at(0), IDS_SELECTION_NOT_READ);
    EXPECT_TRUE(table->IsElementSelected(29) && !table->IsElementSelected(IRON));
    useFile(IDC_PERIODIC_LOAD, "steel.sel");
    Click(*table, IDOK);
    EXPECT_EQ(selection.elements, (TElementList{IRON, 28}));
    EXPECT_EQ(selection.text, services.Folder() / "steel.sel");
}

TEST_F(PeriodicTable, AListChangesOnlyWhenItsElementsDo) {
    TElementList list{28, LOSS_ON_IGNITION, IRON};
    script.Expect<CPeriodicTable>(IDD_PERIODIC_TABLE, Toggle({}));
    EXPECT_FALSE(EditElementListInPeriodicTable(nullptr, services, list));
    EXPECT_EQ(list, (TElementList{28, LOSS_ON_IGNITION, IRON}));

    script.Expect<CPeriodicTable>(IDD_PERIODIC_TABLE, Toggle({24, 28, 42, 104}));
    EXPECT_TRUE(EditElementListInPeriodicTable(nullptr, services, list, 4));
    EXPECT_EQ(list, (TElementList{24, IRON, 42, LOSS_ON_IGNITION}));
    EXPECT_EQ(services.Questions().told.at(0), IDS_ELEMENT_LIST_FULL);
    // Or the next sample would be analysed for the elements of a log or a specification standard alone.
    EXPECT_TRUE(services.Services().elementSelection.elements.empty());
}

TEST_F(PeriodicTable, TheCommandMarksTheElementsInBothSpectraOfAPair) {
    CTestSpectra spectra(services);
    CPeriodicCommands commands(services, spectra);
    EXPECT_FALSE(commands.CommandState(ID_PERIODIC_TABLE).enabled);

    CWyvDoc& main = spectra.MeasurePair("Fe 70 Ni 30");
    main.SetModifiedFlag(false);
    script.Expect<CPeriodicTable>(IDD_PERIODIC_TABLE, Toggle({24, 28}));
    commands.RunCommand(ID_PERIODIC_TABLE);
    EXPECT_EQ(main.GetMarkedElements(), (TElementList{24, IRON}));
    EXPECT_EQ(main.GetTwin()->GetMarkedElements(), main.GetMarkedElements());
    EXPECT_TRUE(main.IsModified());

    commands.RunCommand(ID_ELEMENTS_FROM_PRODUCT);
    EXPECT_EQ(commands.CommandState(ID_ELEMENTS_FROM_PRODUCT).checked, false);
    CWyvDoc& empty = *spectra.New();
    EXPECT_EQ(empty.GetMarkedElements(), main.GetMarkedElements());
    script.Expect<CPeriodicTable>(IDD_PERIODIC_TABLE, Toggle({29}));
    commands.RunCommand(ID_PERIODIC_TABLE);
    EXPECT_FALSE(empty.IsModified());
}
