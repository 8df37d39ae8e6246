#include "support/TestProgram.h"
#include "support/Windows.h"

#include "app/Ids.h"
#include "document/WyvDoc.h"
#include "products/Ids.h"
#include "refdata/SimulatedMeasurement.h"
#include "services/CommandIds.h"

#include <QAbstractEventDispatcher>
#include <QAbstractItemView>
#include <QComboBox>
#include <QLabel>
#include <QToolButton>

class MainFrameTest : public testing::Test {
  protected:
    void Restart(const std::vector<std::string>& arguments = {}) {
        ASSERT_TRUE(program.Exit());
        ASSERT_TRUE(program.Start(arguments));
    }
    void SetUp() override { ASSERT_TRUE(program.Start()); }

    template<class T = QToolBar>
    T& Find(int id) {
        return *program.Frame().findChild<T*>(QString::number(id));
    }
    Qt::ToolBarArea AreaOf(int bar) { return program.Frame().toolBarArea(&Find(bar)); }
    std::string Pane(int id) {
        program.Idle();
        return Find<QLabel>(id).text().toStdString();
    }

    CTestProgram program;
};

TEST_F(MainFrameTest, MovedBarsSurviveARestartAndAnOperatorKeepsTheirOwn) {
    EXPECT_TRUE(program.Frame().isMaximized());
    EXPECT_FALSE(Find(IDR_OPERATOR_PANEL).isVisible());
    program.Frame().addToolBar(Qt::LeftToolBarArea, &Find(IDR_MOUSE_BAR));
    EXPECT_TRUE(program.Send(ID_VIEW_DISPLAY_BAR));

    Restart({"--operator"});
    EXPECT_FALSE(Find(IDR_MAIN_BAR).isVisible());
    EXPECT_TRUE(Find(IDR_OPERATOR_PANEL).isAncestorOf(program.Frame().FindCommandControl(ID_PRODUCT_BOX)));
    EXPECT_TRUE(Find(IDR_OPERATOR_PANEL).isAncestorOf(program.Frame().FindCommandControl(ID_MEASURE_START)));
    program.Frame().addToolBar(Qt::BottomToolBarArea, &Find(IDR_OPERATOR_PANEL));

    Restart();
    EXPECT_EQ(AreaOf(IDR_MOUSE_BAR), Qt::LeftToolBarArea);
    EXPECT_EQ(program.State(ID_VIEW_DISPLAY_BAR).checked, false);
    EXPECT_TRUE(Find(IDR_MAIN_BAR).isVisible());
    EXPECT_EQ(AreaOf(IDR_OPERATOR_PANEL), Qt::TopToolBarArea);

    EXPECT_TRUE(program.Send(ID_RESET_BAR_LAYOUT));
    program.Idle();
    EXPECT_TRUE(Find(IDR_DISPLAY_BAR).isVisible());
    EXPECT_EQ(Find(IDR_DISPLAY_BAR).y(), Find(IDR_MAIN_BAR).y());
    EXPECT_GT(Find(IDR_PRODUCT_BAR).y(), Find(IDR_MAIN_BAR).y());
    EXPECT_EQ(Find(IDR_MOUSE_BAR).y(), Find(IDR_PRODUCT_BAR).y());

    Restart({"--operator"});
    EXPECT_EQ(AreaOf(IDR_OPERATOR_PANEL), Qt::BottomToolBarArea);
}

TEST_F(MainFrameTest, ALayoutIsRestoredOnlyForTheSameSetOfBars) {
    const auto keepsLayout = [&](const std::function<std::string(std::string)>& change) {
        program.Frame().addToolBar(Qt::LeftToolBarArea, &Find(IDR_MOUSE_BAR));
        EXPECT_TRUE(program.Exit());
        const std::string numbers = program.Settings().GetText("ToolbarsInfo", "CheckString");
        EXPECT_TRUE(numbers.starts_with("1235 ") && numbers.ends_with(" z")) << numbers;
        EXPECT_TRUE(program.Settings().SetText("ToolbarsInfo", "CheckString", change(numbers)));
        EXPECT_TRUE(program.Start());
        return AreaOf(IDR_MOUSE_BAR) == Qt::LeftToolBarArea;
    };
    EXPECT_TRUE(keepsLayout([](std::string text) { return text.substr(5, text.size() - 6) + "1235 z"; }));
    EXPECT_FALSE(keepsLayout([](std::string text) { return text.substr(5); }));
    EXPECT_FALSE(keepsLayout([](std::string text) { return "7 " + text; }));
    EXPECT_FALSE(keepsLayout([](std::string) { return "empty"; }));
}

TEST_F(MainFrameTest, ButtonsDoubleAtTheNextStartButNotForAnOperator) {
    const QSize usual = Find(IDR_MAIN_BAR).iconSize();
    EXPECT_TRUE(program.Send(ID_DOUBLE_SIZE_BUTTONS));
    EXPECT_EQ(program.Questions().told.back(), IDS_DOUBLE_SIZE_ON);
    EXPECT_EQ(Find(IDR_MAIN_BAR).iconSize(), usual);
    Restart();
    EXPECT_EQ(Find(IDR_MAIN_BAR).iconSize(), 2 * usual);
    Restart({"--operator"});
    EXPECT_EQ(program.Frame().iconSize(), usual);
}

TEST_F(MainFrameTest, EveryButtonHasAnIconAndRoomOnASmallScreen) {
    const std::tuple<const char*, const char*, bool> looks[] = {
        {"main-normal", "", false}, {"main-operator", "--operator", false}, {"main-large", "--@home", true}};
    for (const auto& [name, option, isLarge] : looks) {
        ASSERT_TRUE(program.Settings().SetInt("Properties", "DoubleSizeButtons", isLarge));
        Restart({option});
        program.Modules().spectra.Active()->SetSpectrum(SimulateMeasurement(UsualTubeSetting(), "Fe 70 Cr 18 Ni 12"));
        program.Idle();
        SavePicture(program.Frame(), name);
        EXPECT_TRUE(program.Frame().FindCommandControl(ID_ADJUST_COEFFICIENTS)) << "its balloon points there";
        for (const QToolBar* bar : program.Frame().findChildren<CToolBarEx*>()) {
            for (QAction* action : bar->isVisible() ? bar->actions() : QList<QAction*>()) {
                const auto* button = qobject_cast<QToolButton*>(bar->widgetForAction(action));
                EXPECT_TRUE(!button || (button->isVisible() && !button->icon().isNull())) << action->data().toInt();
            }
        }
        program.Modules().spectra.Active()->SetModifiedFlag(false);
    }
}

TEST_F(MainFrameTest, ALongActivityIsWholeBeforeTheEventLoopTurns) {
    program.Frame().ShowActivity("X-rays on, adjusting the count rate");
    const QLabel& pane = Find<QLabel>(IDC_PANE_ACTIVITY);
    EXPECT_GE(pane.width(), pane.sizeHint().width());
}

TEST_F(MainFrameTest, ThePaneOfElementsNamesAtMostEightAlsoWithoutADatabase) {
    const std::pair<TElementList, std::string> cases[] = {
        {{26}, "1: Fe"},
        {{}, LoadText(IDS_NO_ELEMENTS_SELECTED)},
        {{22, 23, 24, 25, 26, 27, 28, 29}, "8: Ti, V, Cr, Mn, Fe, Co, Ni, Cu"},
        {{22, 23, 24, 25, 26, 27, 28, 29, 30}, "9: Ti, V, Cr, Mn, Fe, Co, Ni, Cu, ..."},
    };
    for (const auto& [elements, text] : cases) {
        program.Services().elementSelection.elements = elements;
        EXPECT_EQ(Pane(IDC_PANE_ELEMENTS), text);
        program.Services().products.Database().Close();
    }
}

TEST_F(MainFrameTest, TheProductBoxActivatesAProductOrFallsBackToTheFormerOne) {
    CProductRegistry& registry = program.Services().products.Registry();
    const auto add = [&](const char* name, const std::filesystem::path& database) -> CProductMethod& {
        CProduct& product = registry.Add(CProduct(name, program.Services().workplace));
        product.AddMethod(product.MakeMethod("Method"));
        if (!database.empty())
            product.CurrentMethod()->Databases = {database};
        return *product.CurrentMethod();
    };
    ASSERT_TRUE(ReplaceWholeFile(DataRoot() / "spoilt.mdb", "no database"));
    add("Good", program.Services().products.Database().GetPath()).SetFit({});
    add("Spoilt", DataRoot() / "spoilt.mdb");
    add("Without", {});
    Q_EMIT program.Services().changes.Products();

    auto& box = Find<QComboBox>(ID_PRODUCT_BOX);
    const auto choose = [&](const char* name) {
        box.setCurrentText(QString::fromUtf8(name));
        Q_EMIT box.activated(box.currentIndex());
    };
    EXPECT_EQ(box.findText(QStringLiteral("Without")), -1);
    choose("Good");
    EXPECT_EQ(registry.ActiveProduct()->GetName(), "Good");
    EXPECT_TRUE(box.currentData(Qt::FontRole).value<QFont>().bold());

    CDialogScript script;
    script.Expect(IDD_CHANGE_DATABASE, IDCANCEL);
    choose("Spoilt");
    EXPECT_EQ(box.currentText().toStdString(), "Good");

    Restart();
    EXPECT_EQ(Find<QComboBox>(ID_PRODUCT_BOX).currentText().toStdString(), "Good");
}

TEST_F(MainFrameTest, ADatabaseOutOfReachCostsNoCalibrationWithoutThePassword) {
    CProduct& steel = program.Services().products.Registry().Add(CProduct("Steel", program.Services().workplace));
    steel.AddMethod(steel.MakeMethod("Method"));
    steel.CurrentMethod()->Databases = {"/share/Steel.mdb"};
    steel.CurrentMethod()->SetFit({});
    program.Services().rights.SetRightGranted(EAccessRight::Product, false);
    const auto pressEnter = [](CDialog& dialog) {
        QTest::keyClick(&dialog, Qt::Key_Return);
        EXPECT_TRUE(dialog.isVisible());
        Click(dialog, IDCANCEL);
    };
    const auto choose = [](CDialog& dialog) { Click(dialog, IDC_CHANGE_DATABASE_USE_CHOSEN); };
    CDialogScript script;
    for (const bool isChosen : {false, true}) {
        isChosen ? script.Expect(IDD_CHANGE_DATABASE, choose) : script.Expect(IDD_CHANGE_DATABASE, pressEnter);
        EXPECT_FALSE(program.Services().products.ActivateProduct("Steel"));
        EXPECT_TRUE(steel.CurrentMethod()->IsCalibrated());
    }
    EXPECT_EQ(program.Passwords().prompts.size(), 1u);
    program.Services().rights.SetRightGranted(EAccessRight::Product, true);
    script.Expect(IDD_CHANGE_DATABASE, choose);
    EXPECT_TRUE(program.Services().products.ActivateProduct("Steel"));
    EXPECT_FALSE(steel.CurrentMethod()->IsCalibrated());
}

TEST_F(MainFrameTest, TheProductCanBeChosenWithKeysAlsoByAnOperator) {
    for (const std::vector<std::string>& arguments : {std::vector<std::string>(), {"--operator"}}) {
        Restart(arguments);
        program.Frame().activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&program.Frame()));
        QTest::keyClick(&program.Frame(), Qt::Key_W, Qt::ControlModifier);
        program.Idle();
        QTest::keyClick(&program.Frame(), Qt::Key_N, Qt::ControlModifier);
        program.Idle();
        QTest::keyClick(&program.Frame(), Qt::Key_F2);
        auto& box = Find<QComboBox>(ID_PRODUCT_BOX);
        EXPECT_TRUE(box.view()->isVisible());
        box.hidePopup();
    }
}

TEST_F(MainFrameTest, TheCaptionFollowsTheSpectraUnderAModalDialog) {
    QDialog dialog(&program.Frame());
    dialog.open();
    const std::string title = program.Modules().spectra.New()->GetTitle();
    Q_EMIT QAbstractEventDispatcher::instance()->aboutToBlock();
    EXPECT_EQ(program.Frame().windowTitle().toStdString(), title + " - " + LoadText(IDS_MAIN_TITLE));
}
