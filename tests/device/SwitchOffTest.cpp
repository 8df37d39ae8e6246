#include "DeviceRig.h"
#include "spectrum/SpectrumOperations.h"

// On every way out the tube is off, or the user is told that it may not be.

using enum EDeviceMessage;
using CSwitchOff = CDeviceTest;

constexpr const char* MODELS[] = {"desktop", "handheld", "old"};
constexpr const char* LINES[] = {"instant", "timed"};

TEST_F(CSwitchOff, EachStopRuleSwitchesOffWhileTheWindowsAreFrozen) {
    using TValue = double (*)(const TDeviceStatus& times, std::span<const uint32_t> counts);
    const struct {
        TStopRule rule;
        double limit;
        TValue value;
    } cases[] = {
        {{.condition = EStopCondition::LiveTime, .limit = 20}, 20, [](auto& times, auto) { return times.liveTime; }},
        {{.condition = EStopCondition::RealTime, .limit = 20}, 20, [](auto& times, auto) { return times.realTime; }},
        {{.condition = EStopCondition::MaxCount, .limit = 8000},
         8000,
         [](auto&, auto counts) -> double { return std::ranges::max(counts); }},
        {{.condition = EStopCondition::WindowCounts, .limit = 70000, .window = {320, 351}},
         70000,
         [](auto&, auto counts) -> double { return SumCounts(counts.subspan(320, 31)); }},
    };
    for (const char* line : LINES) {
        for (const auto& row : cases) {
            SCOPED_TRACE(testing::Message() << line << " " << static_cast<int>(row.rule.condition));
            TDeviceRig rig(Settings(), {"--line", line});
            ASSERT_TRUE(rig.Measure(row.rule));
            ASSERT_TRUE(rig.instrument.IsTubeOn());
            ASSERT_TRUE(rig.instrument.BlockUntil([&] { return !rig.instrument.IsTubeOn(); }));

            ASSERT_TRUE(rig.Await(StopRuleReached));
            EXPECT_EQ(rig.last.As<EStopCondition>(), row.rule.condition);
            const std::vector<uint32_t> counts = rig.device.ReadSpectrum();
            EXPECT_GE(row.value(rig.device.ReadTimes(), counts), row.limit);
            EXPECT_LT(row.value(rig.device.ReadTimes(), counts), row.limit * 1.15);

            // The result is what the instrument holds after its stop.
            const TInstrumentState state = rig.instrument.State();
            EXPECT_EQ(SumCounts(counts), SumCounts(std::span(state.counts).first(4094)));
            EXPECT_NEAR(rig.device.ReadTimes().liveTime, state.liveTime, 0.001);
            EXPECT_EQ(rig.window.received.rbegin()[1].message, NewSpectrum);
        }
    }
}

// Start, stabilisation, polling and stop; with a stop rule, or stopped by the user.
static bool MeasureBriefly(TDeviceRig& rig, bool isByRule) {
    rig.voltage = 25;
    const TStabilizationRequest stabilization{10, 900, 1100, 1000, 0.1, 99.9, 7500ms};
    if (!rig.Measure() || !rig.Step(Stabilized, &CThreadDevice::RequestStabilize, stabilization) ||
        !rig.Await(NewSpectrum))
        return false;
    if (isByRule)
        rig.device.SetStopRule({});
    return (!isByRule || rig.Await(StopRuleReached)) && rig.Stop();
}

TEST_F(CSwitchOff, WhateverCommandFailsTheTubeIsOffOrTheUserIsWarned) {
    for (const char* model : MODELS) {
        for (const char* line : LINES) {
            const bool isByRule = line == LINES[0];
            TDeviceRig sound(Settings(), {"--model", model, "--line", line});
            sound.instrument.ForgetCommands();
            ASSERT_TRUE(MeasureBriefly(sound, isByRule));
            const std::vector<CTestInstrument::TCommandSeen> commands = sound.instrument.Commands();
            int warnings = 0;
            for (size_t failing = 0; failing < commands.size(); ++failing) {
                // One chunk of a spectrum stands for all.
                if (commands[failing].code == CMD_READ_CHUNK.code && commands[failing].payload[0] != 40)
                    continue;
                // One command with its repetitions, or all from there on.
                for (const std::string count : {"4", "all"}) {
                    SCOPED_TRACE(testing::Message() << model << " " << line << ": " << count << " from " << failing
                                                    << ", code " << int{commands[failing].code});
                    TDeviceRig rig(Settings(), {"--model", model, "--line", line});
                    rig.instrument.Control("spoil lost " + count + " any " + std::to_string(failing));
                    const bool isDone = MeasureBriefly(rig, isByRule);
                    const bool isWarned = rig.window.Errors() == TErrors{EDeviceError::TubeMayBeOn};
                    warnings += isWarned;
                    ASSERT_TRUE(!rig.instrument.IsTubeOn() || isWarned) << testing::PrintToString(rig.window.Errors());
                    ASSERT_TRUE(count == "all" || !isWarned);
                    ASSERT_EQ(rig.window.Errors().size(), isDone ? 0 : 1);
                    ASSERT_TRUE(rig.device.IsIdle());
                }
            }
            EXPECT_GT(warnings, 5);
        }
    }
}

TEST_F(CSwitchOff, OnlyAStopThatTheInstrumentConfirmsCounts) {
    const struct {
        const char* model;
        const char* fault;
        bool isOff;
        bool isWarned;
    } cases[] = {
        {"desktop", "spoil lost 9 04", true, false},      {"desktop", "spoil ignored 5 04", true, false},
        {"desktop", "spoil sum all 04", true, false},     {"desktop", "spoil lost all 04", false, true},
        {"desktop", "spoil ignored all 04", false, true}, {"desktop", "spoil refused all 04", false, true},
        {"old", "spoil lost 9 04", true, false},          {"old", "spoil lost all 04", false, true},
        {"old", "spoil sum all 04", true, false},         {"old", "spoil ignored 5 04", true, false},
        {"old", "spoil ignored all 04", false, true},
    };
    for (const auto& row : cases) {
        for (const bool isByRule : {false, true}) {
            SCOPED_TRACE(testing::Message() << row.model << " " << row.fault << " " << isByRule);
            TDeviceRig rig(Settings(), {"--model", row.model});
            rig.instrument.Control(row.fault);
            ASSERT_TRUE(rig.Measure(isByRule ? TStopRule() : NO_STOP_RULE));
            EXPECT_EQ(isByRule ? rig.Await(StopRuleReached)
                               : rig.Step(HighVoltageOff, &CThreadDevice::RequestHighVoltageOff),
                      !row.isWarned);
            EXPECT_EQ(rig.instrument.IsTubeOn(), !row.isOff);
            EXPECT_EQ(rig.window.Errors(), row.isWarned ? TErrors{EDeviceError::TubeMayBeOn} : TErrors{});

            // The error state does not stand in the way of another try.
            rig.instrument.Control("mend");
            EXPECT_TRUE(rig.Stop());
            EXPECT_FALSE(rig.instrument.IsTubeOn());
            EXPECT_EQ(rig.instrument.IsShutterOpen(), row.model == std::string("old"));
        }
    }
}

// So the next start of the program knows what was left on, whatever has ended this one.
TEST_F(CSwitchOff, TheRecordNamesAnInstrumentFromBeforeItsStartUntilItIsOff) {
    using TNames = std::map<std::string, std::string>;
    const TNames own{{"BRIDGE", "SIM-desktop"}};
    TDeviceRig rig(Settings());
    const auto left = [&rig] { return CTubeRecord(rig.folder / "tubes").Doubts(); };
    TNames atStart;
    rig.instrument.AtCommand(CMD_START.code, [&](auto) { atStart = left(); });
    ASSERT_TRUE(rig.Measure());
    EXPECT_EQ(atStart, own);
    EXPECT_EQ(left(), own);
    ASSERT_TRUE(rig.Stop());
    ASSERT_TRUE(rig.instrument.RunUntil([&] { return left().empty(); }));

    // Somebody else has switched it on.
    ASSERT_TRUE(rig.Prepare() && rig.device.Instrument().Library().DeviceStart());
    rig.Settle();
    EXPECT_TRUE(rig.device.Instrument().MayTubeBeOn());
    ASSERT_TRUE(rig.Stop());

    // Nor is a tube in doubt that was not started after all.
    ASSERT_TRUE(rig.Prepare());
    rig.instrument.Control("unplug");
    rig.device.StopDeviceThread();
    EXPECT_TRUE(rig.instrument.RunUntil([&] { return left().empty(); }));
}

// The windows were frozen for a while, and the cable was out.
TEST_F(CSwitchOff, AStartDoesNotGoOnWithAnInstrumentThatWasAwayBetweenItsSteps) {
    TDeviceRig rig(Settings());
    ASSERT_TRUE(rig.Prepare());
    rig.instrument.Control("unplug");
    ASSERT_TRUE(rig.instrument.RunUntil([&] { return !rig.device.IsInstrumentThere(); }));
    rig.instrument.Control("plug");
    ASSERT_TRUE(rig.instrument.RunUntil([&] { return rig.device.IsInstrumentThere(); }));
    EXPECT_FALSE(rig.Start());
    EXPECT_EQ(rig.window.Errors(), TErrors{EDeviceError::NoConnection});
    EXPECT_FALSE(rig.instrument.IsTubeOn());
}

// The stop of a measurement must not spend its patience on the port that is gone.
TEST_F(CSwitchOff, ACableThatIsBackAtOnceEndsTheExposureSoon) {
    TDeviceRig rig(Settings());
    ASSERT_TRUE(rig.Measure());
    rig.instrument.Control("unplug");
    EXPECT_FALSE(rig.Await(StopRuleReached));
    rig.device.RequestHighVoltageOff();
    rig.device.RequestStop();
    rig.device.RequestCloseShutter();
    rig.instrument.Control("plug");
    const CTestInstrument::TTime plugged = rig.instrument.Now();
    ASSERT_TRUE(rig.instrument.RunUntil([&] { return !rig.instrument.IsTubeOn(); }));
    EXPECT_LT(rig.instrument.Now() - plugged, 6s);
}

TEST_F(CSwitchOff, AnErrorWhilePollingIsReportedOnceWithTheTubeOff) {
    using enum EDeviceError;
    const struct {
        const char* model;
        const char* fault;
        EDeviceError error;
        bool isLost;
    } cases[] = {
        {"desktop", "lid open", LidOpen},
        {"handheld", "lid open", LidBit},
        {"old", "lid open", LidOpen},
        {"desktop", "temperatures unready", TemperaturesNotReady},
        {"desktop", "spoil lost all 01", ReadSpectrum},
        {"old", "spoil lost all 05", TubeMayBeOn}, // nothing tells that it has stopped
        {"old", "spoil lost all 07", ReadStatus},
        {"desktop", "spoil lost all 1A", NoConnection, true},
        {"desktop", "power off", TubeMayBeOn, true},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(testing::Message() << row.model << " " << row.fault);
        TDeviceRig rig(Settings(), {"--model", row.model});
        ASSERT_TRUE(rig.Measure({.condition = EStopCondition::LiveTime, .limit = 60}) && rig.Await(NewSpectrum) &&
                    rig.Await(NewSpectrum));
        const double liveTime = rig.device.ReadTimes().liveTime;
        const int spectra = rig.window.Count(NewSpectrum);
        rig.instrument.Control(row.fault);
        EXPECT_FALSE(rig.Await(StopRuleReached));
        EXPECT_FALSE(rig.instrument.IsTubeOn());
        rig.Settle();
        EXPECT_EQ(rig.window.Errors(), TErrors{row.error});
        EXPECT_EQ(rig.manager.Count(ConnectionChanged) > 0, row.isLost);
        // What was measured stays, and new times come only with their counts.
        EXPECT_GT(rig.device.ReadTimes().liveTime, 1);
        EXPECT_TRUE(rig.device.ReadTimes().liveTime == liveTime || rig.window.Count(NewSpectrum) > spectra);
        EXPECT_GT(SumCounts(rig.device.ReadSpectrum()), 7000);
    }
}

TEST_F(CSwitchOff, ALidThatIsOpenForAMomentEndsTheMeasurement) {
    TDeviceRig rig(Settings());
    rig.device.SetStopRule(NO_STOP_RULE);
    // Some products leave the tube alone, and it is off all the time.
    ASSERT_TRUE(rig.Prepare() && rig.Step(PollingStarted, &CThreadDevice::RequestStartPolling));
    ASSERT_TRUE(rig.Await(NewSpectrum) && rig.Await(NewSpectrum) && rig.Stop());

    ASSERT_TRUE(rig.Measure() && rig.Await(NewSpectrum));
    rig.instrument.Control("lid open");
    rig.instrument.Control("lid closed");
    EXPECT_FALSE(rig.Await(StopRuleReached));
    EXPECT_EQ(rig.window.Errors(), TErrors{EDeviceError::TubeWentOff});
}

TEST_F(CSwitchOff, ATubeMayTakeAWhileToShowThatItIsOnButNotForEver) {
    TDeviceRig rig(Settings());
    rig.instrument.Control("spoil ignored all 03");
    ASSERT_TRUE(rig.Measure() && rig.Await(NewSpectrum) && rig.Await(NewSpectrum));
    EXPECT_FALSE(rig.Await(StopRuleReached));
    EXPECT_EQ(rig.window.Errors(), TErrors{EDeviceError::Start});
}

TEST_F(CSwitchOff, TimesThatCannotBeReadForAMomentStayAsTheyWere) {
    TDeviceRig rig(Settings(), {"--model", "old"});
    ASSERT_TRUE(rig.Measure({.condition = EStopCondition::LiveTime, .limit = 15}) && rig.Await(NewSpectrum) &&
                rig.Await(NewSpectrum));
    rig.instrument.Control("spoil lost 8 05");
    for (double time = 1; rig.window.Count(StopRuleReached) == 0; time = rig.device.ReadTimes().liveTime) {
        ASSERT_TRUE(rig.device.IsIdle() ? rig.instrument.RunUntil([&] { return rig.window.Count(StopRuleReached); })
                                        : rig.Await(NewSpectrum));
        ASSERT_GE(rig.device.ReadTimes().liveTime, time);
    }
    EXPECT_EQ(rig.window.Errors(), TErrors{});
}

TEST_F(CSwitchOff, AStopDoesNotQueueBehindAnyWait) {
    const struct {
        const char* name;
        const char* model;
        const TCommand& midst; // a command of that wait
        EDeviceMessage unanswered;
        void (*begin)(TDeviceRig& rig);
    } cases[] = {
        {"helium", "desktop", CMD_STATE, Started,
         [](TDeviceRig& rig) {
             rig.device.RequestSetTask(EDeviceTask::LightElements, 0ms);
             rig.device.RequestStart(60s);
         }},
        {"own stabilisation", "desktop", CMD_STABILIZATION_STATUS, Stabilized,
         [](TDeviceRig& rig) { rig.device.RequestStabilize(USUAL_STABILIZATION); }},
        {"stabilisation", "old", CMD_TIMERS, Stabilized,
         [](TDeviceRig& rig) { rig.device.RequestStabilize(USUAL_STABILIZATION); }},
        {"filter", "desktop", CMD_STATE, FilterCollimatorMoved,
         [](TDeviceRig& rig) {
             rig.instrument.Control("stuck filter");
             rig.device.RequestSetFilterCollimator(1, 3);
         }},
        {"polling", "desktop", CMD_READ_CHUNK, Error, [](TDeviceRig& rig) { rig.device.RequestStartPolling(); }},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.name);
        TDeviceRig rig(Settings(), {"--model", row.model});
        ASSERT_TRUE(rig.Prepare() && rig.Step(Started, &CThreadDevice::RequestStart, 0ms));
        const int answers = rig.window.Count(row.unanswered);
        rig.instrument.ForgetCommands();
        CTestInstrument::TTime asked{};
        rig.instrument.AtCommand(
            row.midst.code,
            [&](CTestInstrument::TTime now) {
                asked = now;
                rig.device.RequestHighVoltageOff();
            },
            2);
        row.begin(rig);
        ASSERT_TRUE(rig.Await(HighVoltageOff));

        const std::vector<CTestInstrument::TCommandSeen> commands = rig.instrument.Commands();
        const auto stop = std::ranges::find(commands, CMD_STOP.code, &CTestInstrument::TCommandSeen::code);
        ASSERT_NE(stop, commands.end());
        EXPECT_LT(stop->time - asked, 30ms);
        EXPECT_FALSE(rig.instrument.IsTubeOn());
        EXPECT_EQ(rig.window.Count(row.unanswered), answers);
    }
}

TEST_F(CSwitchOff, AStartThatStillWaitsWhenTheStopComesIsNotCarriedOut) {
    TDeviceRig rig(Settings());
    ASSERT_TRUE(rig.Prepare());
    {
        const auto line = rig.device.Instrument().Library().LockLine();
        rig.device.RequestStart(0ms);
        rig.device.RequestStop();
    }
    ASSERT_TRUE(rig.Await(Stopped));
    EXPECT_EQ(rig.instrument.CountCommands(CMD_START), 0);
    EXPECT_TRUE(rig.Start());
    EXPECT_TRUE(rig.instrument.IsTubeOn());
}

TEST_F(CSwitchOff, TheEndOfTheDeviceStopsAllThatRuns) {
    TDeviceRig rig(Settings());
    ASSERT_TRUE(rig.Step(SpinnerOn, &CThreadDevice::RequestSpinnerOn, 50) && rig.Measure());
    rig.device.RequestStabilize(USUAL_STABILIZATION);
    rig.device.StopDeviceThread();
    const TInstrumentState state = rig.instrument.State();
    EXPECT_FALSE(state.isTubeOn || state.isShutterOpen || state.isSpinning || rig.instrument.IsPortOpen());

    EXPECT_FALSE(rig.Step(Started, &CThreadDevice::RequestStart, 0ms));
    EXPECT_EQ(rig.window.Errors(), TErrors{EDeviceError::NoThread});
}

TEST_F(CSwitchOff, NobodyIsWarnedOfATubeThatWasNeverOn) {
    TDeviceRig rig(Settings());
    rig.instrument.Control("unplug");
    EXPECT_TRUE(rig.Step(HighVoltageOff, &CThreadDevice::RequestHighVoltageOff));
    EXPECT_TRUE(rig.Step(Stopped, &CThreadDevice::RequestStop));
    EXPECT_FALSE(rig.Step(BufferCleared, &CThreadDevice::RequestClearBuffer));
    EXPECT_EQ(rig.window.Errors(), TErrors{EDeviceError::NoConnection});
    rig.device.StopDeviceThread();
    EXPECT_TRUE(rig.tubes.Doubts().empty());
}

TEST_F(CSwitchOff, ARefusedStopWithTheTubeKnownToBeOffIsNoWarningOfXrays) {
    TDeviceRig rig(Settings(), {"--model", "old"});
    ASSERT_TRUE(rig.Measure() && rig.Step(HighVoltageOff, &CThreadDevice::RequestHighVoltageOff));
    rig.instrument.Control("spoil refused all 04");
    EXPECT_TRUE(rig.Step(Stopped, &CThreadDevice::RequestStop));
    rig.instrument.Control("spoil refused all 05");
    EXPECT_FALSE(rig.Step(Stopped, &CThreadDevice::RequestStop));
    EXPECT_EQ(rig.window.Errors(), TErrors{EDeviceError::Stop});
}

TEST_F(CSwitchOff, ASpinnerThatRefusedToStopIsAskedAgain) {
    TDeviceRig rig(Settings());
    ASSERT_TRUE(rig.Step(SpinnerOn, &CThreadDevice::RequestSpinnerOn, 50));
    rig.instrument.Control("spoil refused all BA");
    EXPECT_FALSE(rig.Step(SpinnerOff, &CThreadDevice::RequestSpinnerOff));
    EXPECT_EQ(rig.window.Errors(), TErrors{EDeviceError::SpinnerOffRefused});

    rig.instrument.Control("mend");
    rig.device.ClearErrorState();
    EXPECT_TRUE(rig.Step(SpinnerOff, &CThreadDevice::RequestSpinnerOff));
    EXPECT_FALSE(rig.instrument.State().isSpinning);
}

TEST_F(CSwitchOff, ATubeThatWantsItIsDischargedFirst) {
    for (const auto& [name, value] :
         {std::pair{"MinHighU", 3000}, {"DischargeU", 500}, {"DischargeI", 5000}, {"DischargeMs", 1000}})
        ASSERT_TRUE(Settings().SetInt("ADC", std::string("LowerUBeforeStop.") + name, value));
    for (const double voltage : {29.0, 30.0}) {
        TDeviceRig rig(Settings(), {"--line", "instant"});
        rig.voltage = voltage;
        ASSERT_TRUE(rig.Prepare() && rig.Step(Started, &CThreadDevice::RequestStart, 0ms));
        const CTestInstrument::TTime start = rig.instrument.Now();
        ASSERT_TRUE(rig.Step(HighVoltageOff, &CThreadDevice::RequestHighVoltageOff) &&
                    rig.Step(Stopped, &CThreadDevice::RequestStop));
        EXPECT_EQ(rig.instrument.Now() - start, voltage < 30 ? 0s : 1s);
        EXPECT_EQ(rig.instrument.State().voltage, voltage < 30 ? voltage : 5);
        EXPECT_FALSE(rig.instrument.IsTubeOn());
    }
}
