#include "program/SavedFiles.h"
#include "program/Screen.h"
#include "program/Workstation.h"

#include "common/ui/BalloonMsg.h"
#include "document/Ids.h"
#include "document/WyvDoc.h"
#include "document/ui/CompareBar.h"
#include "services/CommandIds.h"
#include "spectrum/SpectrumOperations.h"
#include "view/ui/ChildFrame.h"
#include "view/ui/WyvView.h"

#include <QApplication>
#include <QClipboard>
#include <QMenuBar>
#include <QMessageBox>
#include <QMimeData>
#include <QPushButton>
#include <QTest>
#include <QWhatsThis>

// Every command is run in each state of the program. It is grey there, or it has an effect that the user can see.

namespace {

enum class EState { NoDocument, StoredSpectrum, Measuring, InstrumentLost };

constexpr std::pair<EState, const char*> STATES[] = {{EState::NoDocument, "without a document"},
                                                     {EState::StoredSpectrum, "with a stored spectrum"},
                                                     {EState::Measuring, "while measuring"},
                                                     {EState::InstrumentLost, "after the instrument was lost"}};

enum class EOutcome { Grey, Effect, Nothing };

// Commands that have something to do only after others, which are sent first where they are not grey.
const std::map<int, std::vector<int>> PREPARATIONS = {
    {ID_ZOOM_OUT_X, {ID_ZOOM_IN_X}},
    {ID_ZOOM_IN_Y, {ID_SCALE_TO_VISIBLE}},
    {ID_ZOOM_OUT_Y, {ID_SCALE_TO_VISIBLE}},
    {ID_RESET_BAR_LAYOUT, {ID_RESET_BAR_LAYOUT, ID_VIEW_MAIN_BAR}},
    {ID_AVERAGE_RESTART, {ID_AVERAGE_3}},
    {ID_MEASURE_CONTINUE, {ID_MEASURE_STOP}},
    {ID_READ_DEVICE_SPECTRUM, {ID_MEASURE_STOP, ID_FILE_NEW}},
    {ID_TOGGLE_ELEMENT_AT_CURSOR, {ID_IDENTIFY_K_LINES}},
    {ID_PASTE_ENERGY_SCALE, {ID_COPY_ENERGY_SCALE, ID_FILE_NEW}},
    {ID_REPORT, {ID_OPERATOR_AUTOMATIC}},
    {ID_WINDOW_FIRST, {ID_FILE_NEW}},
    {ID_FILE_RECENT_FIRST, {ID_FILE_NEW}},
};

// What the user can see, by subject. None of it changes while a measurement merely goes on.
using TSight = std::map<std::string, std::string>;

class CommandsInStates : public testing::Test {
  protected:
    TModules& Modules() { return station.Modules(); }
    CCommandRouter& Commands() { return station.Frame().Commands(); }
    CCompareBar& Legend() {
        for (CDialog* dialog : station.Frame().findChildren<CDialog*>())
            if (auto* legend = dynamic_cast<CCompareBar*>(dialog))
                return *legend;
        throw std::logic_error("The main window has no legend.");
    }

    // Every dialog is cancelled.
    void OnShown(QWidget& window) {
        windowsShown++;
        const auto dismiss = [&window] {
            auto* box = qobject_cast<QMessageBox*>(&window);
            if (window.isVisible() && !window.close() && box)
                box->buttons().back()->click();
        };
        if (window.isModal())
            QTimer::singleShot(0, &window, dismiss);
    }

    void Settle() {
        static constexpr int ROUNDS = 3; // an event may post another
        if (station.IsRunning())
            Commands().Update();
        for (int round = 0; round < ROUNDS; round++)
            QCoreApplication::processEvents();
    }

    // Only then do keys reach its commands.
    void Activate() {
        station.Frame().activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&station.Frame()));
        Settle();
    }

    // Starts the program, or takes back what the last command has left behind.
    void Tidy() {
        if (station.Instrument().FindInstrument().port.empty())
            station.Instrument().Control("plug");
        if (!station.IsRunning()) {
            ASSERT_TRUE(station.Start({launchMode}));
            commands = station.OfferedCommands();
        }
        QWhatsThis::leaveWhatsThisMode();
        QApplication::clipboard()->clear();
        Modules().acquisition.Stop();
        while (CWyvDoc* document = Modules().spectra.Active())
            ASSERT_TRUE(Modules().spectra.Close(*document, false));
        for (const int mode : {ID_SAMPLE_CHANGER_MODE, ID_SPINNER_MODE})
            if (Commands().State(mode).checked == true)
                Commands().Send(mode);
        Commands().Send(ID_AVERAGE_NONE);
        for (QWidget* window : QApplication::topLevelWidgets())
            if (window != &station.Frame() && window->isVisible())
                window->close();
        ASSERT_TRUE(Modules().acquisition.Connect());
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        EXPECT_FALSE(station.Instrument().IsTubeOn());
    }

    void Enter(EState state) {
        Tidy();
        ASSERT_TRUE(station.Services().products.ActivateProduct(
            state == EState::StoredSpectrum ? CWorkstation::CALIBRATED : DEFAULT_PRODUCT));
        if (state == EState::StoredSpectrum) {
            Modules().spectra.Open({station.Home() / CWorkstation::STORED_SPECTRA[0]});
            CWyvDoc* document = Modules().spectra.Active();
            ASSERT_TRUE(document);
            const auto& counts = document->GetSpectrum().counts;
            const auto peak = static_cast<int>(std::ranges::max_element(counts) - counts.begin());
            Modules().spectra.WindowOf(*document).View().Move(&CViewport::CentreOnChannel, peak);
        }
        if (state == EState::Measuring || state == EState::InstrumentLost) {
            station.Services().products.Registry().ActiveProduct()->Settings().SetInt(ESetting::AutoStop, 0);
            ASSERT_TRUE(Commands().Send(ID_MEASURE_START));
            ASSERT_TRUE(station.Instrument().RunUntil(
                [&] { return GetMaxCount(Modules().spectra.Active()->GetSpectrum()) > 0; }));
        }
        if (state == EState::InstrumentLost) {
            station.Instrument().Control("unplug");
            ASSERT_TRUE(station.Instrument().RunUntil(
                [&] { return Modules().measurement.IsIdle() && !Modules().devices.IsDeviceConnected(); }));
        }
    }

    void Prepare(int command) {
        if (!Commands().State(command).enabled && !Modules().spectra.Active())
            return;
        if (const auto row = PREPARATIONS.find(command); row != PREPARATIONS.end())
            for (const int first : row->second)
                Commands().Send(first);
        // One choice among several, when it is the present one.
        const auto isChosen = [&] {
            return Commands().State(command).radio && Commands().State(command).checked == true;
        };
        if (const QMenu* menu = FindMenuContainingCommand(*station.Frame().menuBar(), command))
            for (const QAction* other : menu->actions())
                if (const int id = other->data().toInt(); isChosen() && id != command && Commands().State(id).radio)
                    Commands().Send(id);
    }

    TSight Look() {
        TSight sight;
        const auto see = [&sight](const std::string& subject, const auto&... values) {
            QString text;
            (QDebug(&text) << ... << values);
            sight[subject] += text.toStdString();
        };
        see("windows", windowsShown, QWhatsThis::inWhatsThisMode(), station.IsRunning());
        if (!station.IsRunning())
            return sight;
        see("other programs", station.Launches());
        const QMimeData* clipboard = QApplication::clipboard()->mimeData();
        see("clipboard", clipboard ? clipboard->formats() : QStringList());
        for (const std::filesystem::path& file : UserFiles())
            see("files", file.c_str(), last_write_time(file).time_since_epoch().count());
        for (const int id : commands)
            see("check marks", Commands().State(id).checked == true);
        for (const QWidget* bar : station.Frame().findChildren<QToolBar*>())
            see("bars", bar->isVisible());

        for (CWyvDoc* document : Modules().spectra.All()) {
            const CChildFrame& window = Modules().spectra.WindowOf(*document);
            const CViewport& plot = window.View().Plot().viewport;
            see("documents", document->GetDocumentNumber(), document->GetTitle().c_str(), document->IsModified(),
                document == Modules().spectra.Active(), document->GetMarkedElements(),
                document->Comparison().Entries().size(),
                document->IsAcquiring() ? 0 : GetMaxCount(document->GetSpectrum()));
            see("plots", window.parentWidget()->geometry(), window.parentWidget()->isMaximized(), plot.ZoomX(),
                plot.ZoomY(), plot.Cursor());
        }

        const auto& device = Modules().devices.GetDevice();
        see("instrument", Modules().acquisition.IsIdle(), Modules().acquisition.CanReadDeviceSpectrum(),
            static_cast<int>(Modules().acquisition.Phase()), device ? device->Index() : -1);
        return sight;
    }

    // By its key, where it has one.
    EOutcome Run(CCommandRouter& router, int command) {
        if (!router.State(command).enabled)
            return EOutcome::Grey;
        Activate();
        while (IsBalloonShown()) { // one that appears would pass for an effect
            QTest::keyClick(station.Frame().windowHandle(), Qt::Key_Escape);
            Settle();
        }
        const TSight before = Look();
        Settle();
        EXPECT_EQ(Look(), before) << "This would pass for an effect.";

        QAction& action = *router.Action(command);
        if (action.shortcut().isEmpty())
            router.Send(command);
        else
            QTest::keySequence(station.Frame().windowHandle(), action.shortcut());
        if (Look() != before)
            return EOutcome::Effect;
        Settle();
        return Look() == before ? EOutcome::Nothing : EOutcome::Effect;
    }

    std::string launchMode;
    std::set<int> commands;
    int windowsShown = 0;
    CWorkstation station{"camera"};
    CScreen screen{[this](QWidget& window) { OnShown(window); }};
};

class EveryCommand : public CommandsInStates, public testing::WithParamInterface<const char*> {};

TEST_P(EveryCommand, OfTheMainWindowIsGreyOrHasAnEffect) {
    launchMode = GetParam();
    Tidy();
    std::set<int> neverRun;
    std::set<int> run;
    for (const auto& [state, when] : STATES) {
        bool isFresh = false;
        for (const int command : station.OfferedCommands()) {
            if (!isFresh) {
                ASSERT_NO_FATAL_FAILURE(Enter(state));
            }
            isFresh = true;
            if (!Commands().State(command).visible)
                continue; // a free row of a list
            SCOPED_TRACE(station.NameOf(command) + " " + when);
            Prepare(command);
            const EOutcome outcome = Run(Commands(), command);
            EXPECT_TRUE(outcome != EOutcome::Nothing) << "It does nothing.";
            (outcome == EOutcome::Grey ? neverRun : run).insert(command);
            isFresh = outcome == EOutcome::Grey && !PREPARATIONS.contains(command);
        }
        Tidy();
    }
    neverRun.erase(ID_HALLMARKING_SERIES); // it needs the service's key
    for (const int command : neverRun)
        EXPECT_TRUE(run.contains(command)) << station.NameOf(command) << " is always grey.";
}

INSTANTIATE_TEST_SUITE_P(, EveryCommand, testing::Values("--@home", "", "--operator"));

// The menus of modal dialogs do not depend on the states, and are tested with their dialogs.
TEST_F(CommandsInStates, OfTheLegendsMenuAreGreyOrHaveAnEffect) {
    const TMenuItem& menu = WyvRes().Menu(IDR_COMPARE_MENU)->items.front();
    for (const auto& [state, when] : STATES) {
        for (const TMenuItem& item : std::span(menu.items, menu.itemCount)) {
            if (!item.command)
                continue;
            ASSERT_NO_FATAL_FAILURE(Enter(state));
            Modules().documentCommands.ShowCompareLegend();
            if (CWyvDoc* document = Modules().spectra.Active())
                document->EditComparison([](CComparison& comparison) {
                    comparison.AddCombination({.name = "Twice", .terms = {{{comparison.Own().Id, 2}}}});
                });
            EXPECT_EQ(Run(Legend().Commands(), item.command),
                      state == EState::NoDocument ? EOutcome::Grey : EOutcome::Effect)
                << item.text << " " << when;
        }
    }
}

TEST_F(CommandsInStates, OneWithAnEmptyHandlerIsFoundOut) {
    static constexpr int ID_PLANTED = 55840;
    Tidy();
    CCommandTarget target;
    target.OnCommand(ID_PLANTED, [] {});
    station.Frame().AddCommandTarget(target);
    for (const auto& [state, when] : STATES) {
        ASSERT_NO_FATAL_FAILURE(Enter(state));
        EXPECT_EQ(Run(Commands(), ID_PLANTED), EOutcome::Nothing) << when;
    }
}

TEST_F(CommandsInStates, TheKeyOfStopIsNotLostToABalloon) {
    ASSERT_NO_FATAL_FAILURE(Enter(EState::Measuring));
    Activate();
    ShowBalloonForCommand(ID_MEASURE_START, {0, {"A notice"}});
    Settle();
    QTest::keySequence(station.Frame().windowHandle(), Commands().Action(ID_MEASURE_STOP)->shortcut());
    EXPECT_TRUE(station.Instrument().RunUntil([&] { return !station.Instrument().IsTubeOn(); }));
}

} // namespace
