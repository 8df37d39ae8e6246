#include "support/TestProgram.h"
#include "support/Windows.h"

#include "device/Ids.h"
#include "device/ui/DppSettingsDialog.h"
#include "device/ui/MonitorWindows.h"
#include "document/WyvDoc.h"
#include "services/CommandIds.h"

template<class T>
static T* Find(CTestProgram& program) {
    for (CDialog* dialog : program.Frame().findChildren<CDialog*>())
        if (T* found = dynamic_cast<T*>(dialog))
            return found;
    return nullptr;
}

TEST(DeviceCommands, OpenWindowsAndTheirPlacesSurviveARestart) {
    CTestProgram program;
    ASSERT_TRUE(program.Start({"--@home"}));
    for (const int command : {ID_TEST_VALUES, ID_TUBE_STATISTICS, ID_PULSE_PROCESSOR})
        ASSERT_TRUE(program.Send(command));
    const QPoint defaultPlace = Find<CTestValuesWindow>(program)->pos();
    Find<CTestValuesWindow>(program)->move(70, 90);
    Find<CTubeStatsWindow>(program)->close();
    program.Idle();
    EXPECT_EQ(program.State(ID_TUBE_STATISTICS).checked, false);
    ASSERT_TRUE(program.Exit());

    ASSERT_TRUE(program.Start());
    EXPECT_FALSE(Find<CTubeStatsWindow>(program));
    EXPECT_FALSE(Find<CDppSettingsHostDialog>(program) || program.State(ID_PULSE_PROCESSOR).enabled);
    auto* values = Find<CTestValuesWindow>(program);
    ASSERT_TRUE(values);
    EXPECT_EQ(values->pos(), QPoint(70, 90));
    EXPECT_TRUE(program.RunUntil([&] { return values->Control(IDC_MONITOR_VALUES)->isVisible(); }));
    ASSERT_TRUE(program.Exit());

    ASSERT_TRUE(program.Start({"--@home"}));
    EXPECT_EQ(program.State(ID_PULSE_PROCESSOR).checked, true);
    ASSERT_TRUE(program.Send(ID_RESET_BAR_LAYOUT));
    EXPECT_EQ(Find<CTestValuesWindow>(program)->pos().x(), defaultPlace.x());
}

TEST(DeviceCommands, LookingAtThePulseProcessorLeavesAMeasurementAlone) {
    CTestProgram program;
    ASSERT_TRUE(program.Start({"--@home"}));
    ASSERT_TRUE(program.Send(ID_MEASURE_START));
    const auto liveTime = [&] { return program.Modules().spectra.Active()->GetSpectrum().liveTime; };
    double highest = 0;
    const auto measureOn = [&] {
        return program.RunUntil([&, until = liveTime() + 10] {
            EXPECT_GE(liveTime(), highest);
            highest = liveTime();
            return highest >= until;
        });
    };
    ASSERT_TRUE(measureOn());
    const int slot = program.Instrument().State().activeSlot;

    ASSERT_TRUE(program.Send(ID_PULSE_PROCESSOR));
    CDppSettingsHostDialog& window = *Find<CDppSettingsHostDialog>(program);
    ASSERT_TRUE(measureOn());
    ASSERT_TRUE(window.findChild<CDialog*>());
    Click(window, IDC_DPP_SLOT_LAST);
    ASSERT_TRUE(measureOn());
    EXPECT_FALSE(window.Control(IDC_DPP_WRITE)->isEnabled());
    EXPECT_EQ(program.Instrument().State().activeSlot, slot);

    ASSERT_TRUE(program.Send(ID_MEASURE_STOP));
    program.Idle();
    EXPECT_TRUE(window.Control(IDC_DPP_WRITE)->isEnabled());
    EXPECT_GE(liveTime(), highest);
}
