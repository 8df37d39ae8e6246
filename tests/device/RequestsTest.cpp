#include "DeviceRig.h"

#include "device/Ids.h"

#include <numeric>

using enum EDeviceMessage;
using CRequests = CDeviceTest;

TEST_F(CRequests, AWholeMeasurementOfSteel) {
    TDeviceRig rig(Settings());
    ASSERT_TRUE(rig.Measure({.condition = EStopCondition::LiveTime, .limit = 140}) && rig.Await(NewSpectrum));
    EXPECT_NEAR(rig.device.ReadTimes().countRate, 7400, 500);
    ASSERT_TRUE(rig.Step(Stabilized, &CThreadDevice::RequestStabilize, USUAL_STABILIZATION));
    ASSERT_TRUE(rig.Await(StopRuleReached) && rig.Stop());

    EXPECT_NEAR(rig.device.ReadTimes().liveTime, 140.6, 0.6);
    EXPECT_NEAR(rig.device.ReadSnapshotExtras().detectorTemperature, 238.15, 0.01);
    EXPECT_FALSE(rig.instrument.IsTubeOn() || rig.instrument.IsShutterOpen());
    EXPECT_EQ(rig.last.device, 7);

    std::vector<uint32_t> counts = rig.device.ReadSpectrum();
    EXPECT_TRUE(rig.device.MatchesSpectrum(counts));
    EXPECT_FALSE(rig.device.MatchesSpectrum(std::span(counts).first(1024)));
    ++counts.back();
    EXPECT_FALSE(rig.device.MatchesSpectrum(counts));
}

TEST_F(CRequests, ResumingKeepsTheCountsAndClearingForgetsThem) {
    TDeviceRig rig(Settings());
    ASSERT_TRUE(rig.Measure({.condition = EStopCondition::RealTime, .limit = 3}) && rig.Await(StopRuleReached) &&
                rig.Stop());
    const std::vector<uint32_t> before = rig.device.ReadSpectrum();

    rig.device.SetStopRule({.condition = EStopCondition::RealTime, .limit = 8});
    ASSERT_TRUE(rig.Prepare() && rig.Step(Started, &CThreadDevice::RequestStart, 0ms));
    EXPECT_EQ(rig.device.ReadSpectrum(), before);
    ASSERT_TRUE(rig.Step(PollingStarted, &CThreadDevice::RequestResumePolling) && rig.Await(StopRuleReached));
    EXPECT_TRUE(std::ranges::equal(rig.device.ReadSpectrum(), before, std::greater_equal()));
    EXPECT_NE(rig.device.ReadSpectrum(), before);

    ASSERT_TRUE(rig.Step(BufferCleared, &CThreadDevice::RequestClearBuffer));
    EXPECT_EQ(rig.device.ReadSpectrum(), std::vector<uint32_t>(2048));
    EXPECT_EQ(rig.device.ReadTimes().realTime, 0);
}

// keV, of the highest peak
static double PeakEnergy(const std::vector<uint32_t>& counts) {
    const int width = 4096 / std::ssize(counts);
    const int top = std::ranges::max_element(counts) - counts.begin();
    double sum = 0;
    double moment = 0;
    for (int channel = top - 24 / width; channel <= top + 24 / width; ++channel) {
        sum += counts[channel];
        moment += counts[channel] * (channel * width + (width - 1) / 2.0);
    }
    return -0.01287 + 0.00959095 * moment / sum;
}

TEST_F(CRequests, IronStaysAtItsEnergyInTheInstrumentsModeOf2048Channels) {
    TDeviceRig rig(Settings(), {"--sample", "iron"});
    TDppSettingsBlock block = *rig.device.Instrument().ReadSettingsSlot(1);
    block = *EncodeDppSettings({{EDppParameter::Channels, DPP_CHANNELS_2048}}, block);
    ASSERT_TRUE(rig.device.Instrument().WriteSettingsSlot(block));
    for (const int channels : {1024, 2048, 4096}) {
        for (const int slot : {0, 1}) {
            SCOPED_TRACE(testing::Message() << channels << " channels, slot " << slot);
            // The slot may change after the channels, as when conditions are applied to a running measurement.
            ASSERT_TRUE(rig.Prepare({channels, 0, channels}));
            rig.device.RequestSetActiveDppSlot(slot);
            ASSERT_TRUE(rig.Start({.condition = EStopCondition::RealTime, .limit = 4}) && rig.Await(StopRuleReached));
            const std::vector<uint32_t> counts = rig.device.ReadSpectrum();
            const std::vector<uint32_t> own = rig.instrument.State().counts;
            ASSERT_EQ(std::ssize(counts), channels);
            EXPECT_EQ(std::ranges::max_element(own) - own.begin() < 400, slot == 1);
            EXPECT_NEAR(PeakEnergy(counts), 6.40, 0.01);
            EXPECT_EQ(std::reduce(counts.begin(), counts.end()), std::reduce(own.begin(), own.end()));
        }
    }
    EXPECT_EQ(rig.manager.Count(DppSettingsChanged), 0);
}

TEST_F(CRequests, TheSimulatorsDriftMovesThePeaks) {
    TDeviceRig rig(Settings(), {"--sample", "iron", "--drift", "1.02 -0.05"});
    ASSERT_TRUE(rig.Measure({.condition = EStopCondition::RealTime, .limit = 4}) && rig.Await(StopRuleReached));
    EXPECT_NEAR(PeakEnergy(rig.device.ReadSpectrum()), 6.40 * 1.02 - 0.05, 0.01);
}

TEST_F(CRequests, EachFailureHasItsError) {
    using enum EDeviceError;
    using D = CThreadDevice&;
    const auto start = [](D d) { d.RequestStart(0ms); };
    const auto move = [](D d) { d.RequestSetFilterCollimator(1, 1); };
    const auto change = [](D d) { d.RequestSetChanger(2, true); };
    const struct {
        const char* fault;
        void (*request)(D device);
        EDeviceError error;
    } cases[] = {
        {"lid open", [](D d) { d.RequestCheckReady(); }, LidOpen},
        {"power off", [](D d) { d.RequestCheckReady(); }, NotInitialized},
        {"power off", [](D d) { d.RequestReinitialize(); }, NoConnection},
        {"lid open", start, LidOpen},
        {"temperatures unready", start, TemperaturesNotReady},
        {"battery 10", start, Battery},
        {"spoil refused all 03", start, Start},
        {"spoil sum all 03", start, Start},
        {"spoil lost all 1A 1", start, StatusUnreadable},
        {"mend", [](D d) { d.RequestSetTubeVoltage(51); }, SetTubeVoltage},
        {"mend", [](D d) { d.RequestSetTubeCurrent(-1); }, SetTubeCurrent},
        {"mend",
         [](D d) {
             d.RequestSetChannels({0, 0, 0});
         },
         SetChannels},
        {"mend",
         [](D d) {
             d.RequestSetChannels({4097, 0, 100});
         },
         SetChannels},
        {"mend",
         [](D d) {
             d.RequestSetChannels({2048, 200, 100});
         },
         SetChannels},
        {"spoil lost all 13",
         [](D d) {
             d.RequestSetChannels({2048, 0, 2047});
         },
         SetChannels},
        {"spoil lost all 02", [](D d) { d.RequestClearBuffer(); }, ClearBuffer},
        {"spoil lost all 09", [](D d) { d.RequestSetTask(EDeviceTask::Main, 0ms); }, SetTask},
        {"spoil lost all 09", [](D d) { d.RequestResetTask(); }, ResetTask},
        {"spoil lost all 11", [](D d) { d.RequestSetActiveDppSlot(1); }, SelectSlot},
        {"spoil refused all 0A", move, FilterRefused},
        {"spoil refused all 60", move, CollimatorRefused},
        {"stuck filter", move, FilterLate},
        {"stuck collimator", move, CollimatorLate},
        {"spoil lost all 1A 1", move, ReadStatus},
        {"spoil refused all 65", [](D d) { d.RequestOpenShutter(); }, ShutterRefused},
        {"stuck shutter", [](D d) { d.RequestCloseShutter(); }, ShutterLate},
        {"spoil refused all 0A", change, ChangerRefused},
        {"spoil refused all 0A", [](D d) { d.RequestRaiseChangerDisk(); }, ChangerRefused},
        {"changer 2", change, ChangerFault},
        {"changer 4", change, ChangerSecondFault},
        {"changer 3", change, ChangerThirdFault},
        {"spinner 1", change, SpinnerFault},
        {"spoil refused all BA", [](D d) { d.RequestSpinnerOn(50); }, SpinnerOnRefused},
        {"spoil ignored all BA", [](D d) { d.RequestSpinnerOn(50); }, SpinnerLate},
        {"mend", [](D d) { d.RequestStabilize({}); }, Stabilization},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(testing::Message() << row.fault << " " << static_cast<int>(row.error));
        TDeviceRig rig(Settings());
        rig.instrument.Control(row.fault);
        row.request(rig.device);
        rig.Settle();
        EXPECT_EQ(rig.window.Errors(), TErrors{row.error});
        EXPECT_EQ(rig.window.received.size(), 1u);
        EXPECT_FALSE(rig.instrument.IsTubeOn());
        EXPECT_NE(rig.device.GetErrorText(row.error), LoadText(IDS_DEVICE_ERROR_OTHER));
        EXPECT_EQ(rig.device.GetErrorText(row.error).empty(), row.error == NotInitialized);
    }
}

TEST_F(CRequests, TheErrorStateDropsStepsUntilItIsCleared) {
    TDeviceRig rig(Settings());
    ASSERT_TRUE(rig.Measure());
    rig.device.RequestSetTubeVoltage(99);
    rig.device.RequestStart(0ms);
    rig.Settle();
    EXPECT_EQ(rig.window.Errors(), TErrors{EDeviceError::SetTubeVoltage});
    EXPECT_FALSE(rig.instrument.IsTubeOn());
    EXPECT_EQ(rig.window.Count(Started), 1);

    rig.device.ClearErrorState();
    rig.device.RequestStart(0ms);
    rig.Settle();
    EXPECT_EQ(rig.window.Count(Started), 2);
}

TEST_F(CRequests, OfEqualRequestsInARowOnlyTheLastIsServed) {
    TDeviceRig rig(Settings());
    ASSERT_TRUE(rig.Measure());
    rig.instrument.ForgetCommands();
    rig.instrument.AtCommand(CMD_READ_CHUNK.code, [&](auto) {
        for (const double current : {11, 12, 13})
            rig.device.RequestSetTubeCurrent(current);
    });
    ASSERT_TRUE(rig.Await(TubeCurrentSet));
    rig.Settle();
    EXPECT_EQ(rig.instrument.State().current, 13);
    EXPECT_EQ(rig.instrument.State().voltage, 40);
    EXPECT_EQ(rig.instrument.CountCommands(CMD_SET_DAC_T4), 1);
}

TEST_F(CRequests, TheStartWaitsForTheTubeOrTheHelium) {
    const struct {
        const char* memory;
        EDeviceTask task;
        std::chrono::milliseconds wait;
    } cases[] = {{"mend", EDeviceTask::Main, 200ms},
                 {"memory empty", EDeviceTask::Main, 2500ms},
                 {"mend", EDeviceTask::LightElements, 4000ms}};
    for (const auto& row : cases) {
        TDeviceRig rig(Settings(), {"--model", "handheld", "--line", "instant"});
        rig.instrument.Control(row.memory);
        rig.device.Instrument().ClosePort();
        ASSERT_TRUE(rig.device.Instrument().Initialize());
        const CTestInstrument::TTime start = rig.instrument.Now();
        ASSERT_TRUE(rig.Step(TaskSet, &CThreadDevice::RequestSetTask, row.task, 300ms));
        ASSERT_TRUE(rig.Step(Started, &CThreadDevice::RequestStart, 4s));
        // The battery takes 10 ms to answer.
        EXPECT_EQ(rig.instrument.Now() - start, 300ms + 10ms + row.wait);
        EXPECT_EQ(rig.instrument.State().isLightTask, row.task == EDeviceTask::LightElements);
    }
}

TEST_F(CRequests, AStartThatBringsNoCountsIsRepeatedOnce) {
    TDeviceRig rig(Settings());
    rig.instrument.Control("spoil ignored 1 03");
    ASSERT_TRUE(rig.Measure());
    EXPECT_TRUE(rig.instrument.IsTubeOn());
    EXPECT_EQ(rig.instrument.CountCommands(CMD_START), 2);
}

TEST_F(CRequests, WhatAnInstrumentLacksIsAnsweredWithoutIt) {
    TDeviceRig rig(Settings(), {"--model", "old"});
    rig.instrument.ForgetCommands();
    rig.device.RequestSetActiveDppSlot(1);
    EXPECT_TRUE(rig.Step(ShutterOpened, &CThreadDevice::RequestOpenShutter) &&
                rig.Step(ShutterClosed, &CThreadDevice::RequestCloseShutter) &&
                rig.Step(SpinnerOff, &CThreadDevice::RequestSpinnerOff));
    for (const TCommand& command : {CMD_SET_SHUTTER, CMD_SET_SPINNER, CMD_SET_ACTIVE_SLOT})
        EXPECT_EQ(rig.instrument.CountCommands(command), 0);
}

TEST_F(CRequests, WindowsGetTheirOwnAnswersAndDoNotDisturbAMeasurement) {
    TDeviceRig rig(Settings());
    CRecorder dialog;
    ASSERT_TRUE(rig.Measure());
    rig.device.RequestReadDppSlot(dialog.Address(), 2);
    rig.Settle();
    TDppSettingsBlock block = rig.device.GetDppSlotData();
    EXPECT_EQ(block, (TDppSettingsBlock{2, 4, rig.instrument.State().slots[2]}));

    block.data[60] = 'x';
    rig.device.RequestWriteDppSlot(dialog.Address(), block);
    block.slot = 4;
    rig.device.RequestWriteDppSlot(dialog.Address(), block);
    rig.device.RequestReadDppSlot(dialog.Address(), -1);
    rig.device.RequestSetActiveDppSlot(dialog.Address(), 4);
    rig.device.RequestTestValues(dialog.Address());
    rig.device.RequestSetActiveDppSlot(dialog.Address(), 2);
    rig.Settle();
    EXPECT_EQ(dialog.Errors(), (TErrors{EDeviceError::WriteSlot, EDeviceError::ReadSlot, EDeviceError::SelectSlot}));
    EXPECT_EQ(rig.manager.Count(DppSettingsChanged), 2);
    EXPECT_EQ(rig.instrument.State().slots[2], block.data);
    EXPECT_EQ(rig.instrument.State().activeSlot, 2);
    EXPECT_EQ(dialog.received.back().As<EReading>(), EReading::Valid);
    EXPECT_NEAR(rig.device.GetTestValues().values.at(0), 40, 0.01);
    EXPECT_TRUE(rig.instrument.IsTubeOn() && !rig.device.IsIdle() && rig.window.Errors().empty());

    ASSERT_TRUE(rig.Stop());
    rig.instrument.Control("unplug");
    rig.device.RequestTestValues(dialog.Address());
    rig.Settle();
    EXPECT_EQ(dialog.received.back().As<EReading>(), EReading::Invalid);
    EXPECT_TRUE(rig.window.Errors().empty());
}

// Their readings take longer than the period of a watched exposure.
TEST_F(CRequests, TheWindowsGetTheirTurnBetweenTheReadingsOfAnInstrumentThatAnswersLate) {
    TDeviceRig rig(Settings());
    rig.device.SetStopRule(NO_STOP_RULE);
    ASSERT_TRUE(rig.Prepare() && rig.Step(Started, &CThreadDevice::RequestStart, 0ms) &&
                rig.Step(PollingStarted, &CThreadDevice::RequestStartWatching));
    rig.instrument.Control("spoil late all any");
    int handled = 0;
    EXPECT_TRUE(rig.instrument.RunUntil([&] {
        const int count = rig.window.Count(NewStatus);
        EXPECT_LE(count - std::exchange(handled, count), 1);
        return count > 300;
    }));
}
