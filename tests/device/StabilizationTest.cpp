#include "DeviceRig.h"

#include "device/IntRingBuffer.h"

using enum EDeviceMessage;
using CStabilization = CDeviceTest;

// The desktop model stabilises by itself, the old one leaves it to the program.
TEST_F(CStabilization, BothWaysFindTheCurrentOrTellWhyNot) {
    using enum EStabilizationOutcome;
    using R = TStabilizationRequest&;
    const struct {
        void (*change)(R request);
        EStabilizationOutcome outcome;
        double current;
        double tolerance;
    } cases[] = {
        {[](R) {}, InWindow, 19.6, 1},
        {[](R r) { r.highestCurrent = 15; }, AtHighestCurrent, 15},
        {[](R r) { r.lowestCurrent = 30; }, AtLowestCurrent, 30},
        {[](R r) { r.minimumRate = 9000; }, RateTooLow, 10},
        {[](R r) { r.timeLimit = 50ms; }, TimeLimit, 10},
    };
    for (const std::string model : {"desktop", "old"}) {
        for (const auto& row : cases) {
            SCOPED_TRACE(testing::Message() << model << " " << static_cast<int>(row.outcome));
            TDeviceRig rig(Settings(), {"--model", model.c_str()});
            TStabilizationRequest request = USUAL_STABILIZATION;
            row.change(request);
            ASSERT_TRUE(rig.Measure() && rig.Step(Stabilized, &CThreadDevice::RequestStabilize, request));
            EXPECT_EQ(rig.last.As<EStabilizationOutcome>(), row.outcome);
            EXPECT_NEAR(rig.device.GetTubeCurrent(), row.current, row.tolerance);
            EXPECT_NEAR(rig.instrument.State().current, rig.device.GetTubeCurrent(), 0.011);
            EXPECT_EQ(rig.instrument.CountCommands(CMD_STABILIZE), model == "desktop");
            if (row.outcome == InWindow) {
                ASSERT_TRUE(rig.Await(NewSpectrum));
                EXPECT_NEAR(rig.device.ReadTimes().countRate, 14500, 1450);
            }

            // Another voltage keeps the current that was found.
            ASSERT_TRUE(rig.Step(TubeVoltageSet, &CThreadDevice::RequestSetTubeVoltage, 5));
            EXPECT_NEAR(rig.instrument.State().current, row.current, row.tolerance + 0.011);
        }
    }
}

TEST_F(CStabilization, TheProgramsWayOnAnInstrumentThatCouldDoItItself) {
    TDeviceRig rig(Settings(), {"--line", "instant"});
    ASSERT_TRUE(rig.Prepare() && rig.Step(Started, &CThreadDevice::RequestStart, 0ms));
    const TStabilizationRequest request{150, 38000, 42000, 40000, 0.1, 99.9, 7500ms, EStabilizer::Program};
    const TStabilizationResult result = StabilizeCountRate(rig.device.Instrument(), request, {});
    EXPECT_TRUE(result.isCompleted);
    EXPECT_EQ(result.outcome, EStabilizationOutcome::InWindow);
    EXPECT_NEAR(rig.instrument.State().current, 54, 5);
    EXPECT_EQ(rig.instrument.CountCommands(CMD_STABILIZE), 0);
    EXPECT_LT(rig.instrument.State().realTime, 0.15) << "counts at the former current must be gone";
}

// Two equal rates give no line, and so no current that could be sent to the tube.
TEST_F(CStabilization, ARateThatDoesNotFollowTheCurrentEndsTheSearch) {
    TDeviceRig rig(Settings(), {"--model", "old"});
    rig.instrument.Control("noise off");
    ASSERT_TRUE(rig.Measure());
    rig.instrument.Control("spoil ignored all 06");
    rig.instrument.ForgetCommands();
    ASSERT_TRUE(rig.Step(Stabilized, &CThreadDevice::RequestStabilize, USUAL_STABILIZATION));
    EXPECT_EQ(rig.last.As<EStabilizationOutcome>(), EStabilizationOutcome::FitFailed);
    EXPECT_EQ(rig.instrument.CountCommands(CMD_SET_DAC_ORIGINAL), 1);
}

TEST_F(CStabilization, AFailureSwitchesOff) {
    using enum EDeviceError;
    const struct {
        const char* model;
        const char* speed;
        const char* fault;
        double target;
        EDeviceError error = Stabilization;
    } cases[] = {
        {"desktop", "1", "mend", 13050}, // on the window's edge
        {"desktop", "1", "spoil refused all 50", 14500},
        {"desktop", "1", "spoil lost all 51 2", 14500},
        {"desktop", "1", "temperatures unready", 14500, TemperaturesNotReady},
        {"desktop", "1", "lid open", 14500, LidOpen},
        {"old", "1", "lid open", 14500, LidOpen},
        {"desktop", "0.001", "mend", 14500}, // never ends
        {"old", "1", "spoil lost all 07", 14500},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(testing::Message() << row.model << " " << row.speed << " " << row.fault);
        TDeviceRig rig(Settings(), {"--model", row.model, "--speed", row.speed});
        ASSERT_TRUE(rig.Step(Started, &CThreadDevice::RequestStart, 0ms));
        rig.instrument.Control(row.fault);
        TStabilizationRequest request = USUAL_STABILIZATION;
        request.target = row.target;
        EXPECT_FALSE(rig.Step(Stabilized, &CThreadDevice::RequestStabilize, request));
        EXPECT_EQ(rig.window.Errors(), TErrors{row.error});
        EXPECT_FALSE(rig.instrument.IsTubeOn());
    }
}

TEST(IntRingBuffer, KeepsTheLastValues) {
    CIntRingBuffer buffer(3);
    EXPECT_EQ(buffer.Average() + buffer.TrimmedMean() + buffer.Min() + buffer.Max(), 0);
    buffer.Add(1000);
    buffer.Add(5);
    EXPECT_EQ(buffer.TrimmedMean(), 502);
    buffer.Add(INT32_MAX);
    buffer.Add(7);
    EXPECT_EQ(buffer.TrimmedMean(), 7);
    EXPECT_EQ(buffer.Average(), 715827886);
}
