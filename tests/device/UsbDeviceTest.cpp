#include "DeviceRig.h"

#include "platform/Text.h"

class CUsbDeviceTest : public CDeviceTest {
  protected:
    // Gives the instrument a changed profile and initialises the device with it.
    static CUsbDevice& WithProfile(TDeviceRig& rig, const std::function<void(THardwareProfile&)>& change) {
        CUsbDevice& device = rig.device.Instrument();
        THardwareProfile profile = device.GetProfile();
        change(profile);
        EXPECT_TRUE(device.WriteProfileToDevice(profile));
        device.ClosePort();
        EXPECT_TRUE(device.Initialize());
        return device;
    }
};

TEST(Identification, NamesTheGeneration) {
    const std::pair<const char*, int> cases[] = {{"X ADC 3", 3}, {"x adc  2 TX", 2}, {"ADC4", 4}, {"ADC two", 1},
                                                 {"ADC 2b", 1},  {"ADC ", 1},        {"X 2", 1},  {"", 1}};
    for (const auto& [text, generation] : cases)
        EXPECT_EQ(ParseGeneration(text), generation) << text;
}

TEST_F(CUsbDeviceTest, EachModelIsRecognisedAtEitherRate) {
    for (const std::string model : {"desktop", "handheld", "old"}) {
        for (const char* rate : {"115200", "921600"}) {
            for (const char* refusals : {"told", "silent"}) {
                SCOPED_TRACE(model + " " + rate + " " + refusals);
                TDeviceRig rig(Settings(), {"--model", model.c_str(), "--rate", rate, "--refusals", refusals});
                const TInstrumentTraits traits = rig.device.Instrument().Traits();
                EXPECT_EQ(std::to_string(traits.baudRate), rate);
                EXPECT_EQ(rig.device.Instrument().GetProfile().serial, "SIM-" + model);
                for (const bool isNew : {traits.hasStatusCommand, traits.hasT4Commands, traits.canStabilize,
                                         rig.device.SupportsSettingsSlots()})
                    EXPECT_EQ(isNew, model != "old");
                EXPECT_EQ(traits.hasLidBit, model == "handheld");
                EXPECT_EQ(rig.instrument.CountCommands(CMD_SET_VIDEO), model == "handheld");
                EXPECT_EQ(traits.hasShutter, model == "desktop");

                rig.instrument.ForgetCommands();
                EXPECT_TRUE(rig.device.Instrument().Initialize());
                EXPECT_EQ(rig.instrument.Commands().size(), 1u);
            }
        }
    }
}

TEST_F(CUsbDeviceTest, AnInitialisationThatFailsHalfWayIsNotTakenForOne) {
    for (const char* fault : {"spoil lost all 0F", "spoil lost all any 12", "power off"}) {
        SCOPED_TRACE(fault);
        CTestInstrument instrument;
        CUsbDevice device(instrument, instrument.FindInstrument(), Settings(), m_tubes);
        instrument.Control(fault);
        for (int attempt = 0; attempt < 2; ++attempt)
            EXPECT_FALSE(device.Initialize() || instrument.IsPortOpen());
        instrument.Control("mend");
        instrument.Control("power on");
        EXPECT_TRUE(device.Initialize());
        EXPECT_EQ(device.GetProfile().serial, "SIM-desktop");
    }
}

TEST_F(CUsbDeviceTest, TheNextConnectionEndsWhatADeadProgramHasLeft) {
    CTestInstrument instrument;
    const std::vector<int32_t> drives = instrument.State().drives;
    {
        CUsbDevice dead(instrument, instrument.FindInstrument(), Settings(), m_tubes);
        ASSERT_TRUE(dead.Initialize() && dead.StartAcquisition());
        ASSERT_EQ(dead.SetShutter(true, {}), EDeviceError::None);
        for (const int position : {1450, 1460})
            ASSERT_TRUE(dead.TryDrivePosition(2, position) && dead.TryDrivePosition(3, drives[3]));
    }
    ASSERT_EQ(instrument.State().drives[2], 1460);

    CTestInstrument other({"--model", "camera"});
    EXPECT_TRUE(CUsbDevice(other, other.FindInstrument(), Settings(), m_tubes).Initialize());
    EXPECT_EQ(other.State().drives, drives);

    instrument.Control("spoil refused 8 BC");
    for (const bool isTakenBack : {false, true}) {
        EXPECT_TRUE(CUsbDevice(instrument, instrument.FindInstrument(), Settings(), m_tubes).Initialize());
        const TInstrumentState state = instrument.State();
        EXPECT_FALSE(state.isTubeOn || state.isShutterOpen);
        EXPECT_EQ(state.drives == drives, isTakenBack);
    }
}

TEST_F(CUsbDeviceTest, TheSettingsAndTheProfileShapeTheConnection) {
    ASSERT_TRUE(Settings().SetInt("ADC", "IgnoreIRBlocking", 1));
    TDeviceRig rig(Settings());
    EXPECT_EQ(rig.instrument.CountCommands(CMD_SET_IR_BLOCKING), 1);
    rig.instrument.Control("temperatures unready");
    CUsbDevice& device = WithProfile(rig, [](THardwareProfile& profile) {
        profile.ignoreTempOK = true;
        profile.lid = ETriState::No;
        profile.det.crystTemp = -24.5;
    });
    const auto commands = rig.instrument.Commands();
    const auto limits = std::find_if(commands.rbegin(), commands.rend(),
                                     [](const auto& seen) { return seen.code == CMD_SET_TEMPERATURE_LIMITS.code; });
    EXPECT_EQ(limits->payload, "\xA5\x50\x55");
    EXPECT_EQ(device.CheckFaults(), EDeviceError::None);
    rig.instrument.Control("lid open");
    EXPECT_EQ(device.CheckFaults(), EDeviceError::InterlockOpen);

    // Without the status command there is nothing to wait for.
    ASSERT_TRUE(Settings().SetInt("ADC", "UseGetState", 0));
    TDeviceRig blind(Settings());
    blind.instrument.Control("stuck filter");
    EXPECT_TRUE(blind.Measure());
    EXPECT_EQ(blind.instrument.CountCommands(CMD_STATE), 0);
}

TEST_F(CUsbDeviceTest, FilterAndCollimatorMoveAsTheirSystemAsks) {
    const struct {
        int32_t system;
        bool canChooseFilter;
        std::vector<uint8_t> commands;
    } cases[] = {
        {COLLIMATOR_SINGLE, false, {}},
        {COLLIMATOR_SINGLE, true, {CMD_POSITION.code}},
        {COLLIMATOR_CHANGER, false, {CMD_SET_COLLIMATOR.code}},
        {COLLIMATOR_CHANGER, true, {CMD_POSITION.code, CMD_SET_COLLIMATOR.code}},
        {COLLIMATOR_FILTERING_CHANGER, false, {CMD_POSITION.code}},
        {COLLIMATOR_SWITCH, false, {CMD_SET_COLLIMATOR.code, CMD_POSITION.code}},
    };
    for (const auto& row : cases) {
        TDeviceRig rig(Settings());
        CUsbDevice& device = WithProfile(rig, [&](THardwareProfile& profile) {
            profile.clmSys = row.system;
            profile.fltChoose = row.canChooseFilter;
        });
        rig.instrument.ForgetCommands();
        EXPECT_EQ(device.SetFilterCollimator(1, 2, {}), EDeviceError::None);
        std::vector<uint8_t> commands;
        for (const CTestInstrument::TCommandSeen& seen : rig.instrument.Commands()) {
            if (seen.code != CMD_STATE.code)
                commands.push_back(seen.code);
        }
        EXPECT_EQ(commands, row.commands) << &row - cases;
        EXPECT_TRUE(*device.ReadStatus()->isFilterInPlace && *device.ReadStatus()->isCollimatorInPlace);
    }
}

TEST_F(CUsbDeviceTest, TheChangerGoesToItsOwnNumberOfAPosition) {
    TDeviceRig rig(Settings());
    CUsbDevice& device = WithProfile(rig, [](THardwareProfile& profile) { profile.chn.u2h = 3; });
    for (const auto& [position, own] : {std::pair{0, 4}, {4, 8}, {5, 1}}) {
        EXPECT_EQ(device.SetChanger(position, true, {}), EDeviceError::None);
        EXPECT_EQ(rig.instrument.State().changerPosition, own);
    }

    // One that never tells where it is gets its whole time.
    rig.instrument.Control("spoil refused all BB");
    const CTestInstrument::TTime start = rig.instrument.Now();
    EXPECT_EQ(device.SetChanger(1, false, {}), EDeviceError::None);
    EXPECT_GE(rig.instrument.Now() - start, 5s);

    rig.instrument.Control("mend");
    WithProfile(rig, [](THardwareProfile& profile) { profile.chn.readyTime = 600; });
    EXPECT_EQ(device.SetChanger(2, false, {}), EDeviceError::ChangerLate);
}

TEST_F(CUsbDeviceTest, TestValuesComeByTheKindOfInstrument) {
    const struct {
        const char* model;
        const char* lacks;
        int32_t kind;
        size_t count;
        std::vector<std::string> lines; // some of them, in their order
        double processorTemperature;
        double air;
    } cases[] = {
        {"old", "mend", TEST_VOLTAGES_MINI, 3, {"|baud rate: 115 kBd"}},
        {"old",
         "spoil refused all 23",
         TEST_VOLTAGES_DESKTOP,
         11,
         {"|+15 V: 15.0 V", "-15 V: -15.0 V", "|Ia: 10.3 µA", "Vx: 12.0 V", "|cooler: 2.1 V", "det. crystal: -35°C",
          "HV: 129.6 V", "base line: -1.00"}},
        {"desktop",
         "mend",
         TEST_VOLTAGES_BACKDOOR_CROPPED,
         12,
         {"|+3.3 V: 3.3 V", "+5 V: 5.0 V", "-5 V: -5.0 V", "|Ia: 9.7 µA", "U: 40.1 kV", "|cooler: 2.1 V", "HV: 130.6 V",
          "base line: 120.00"}},
        {"old",
         "mend",
         TEST_VOLTAGES_BACKDOOR,
         15,
         {"tube case: 28°C", "det. crystal: -35°C", "det. case: 30°C", "|changer code: 1"},
         303.15,
         30},
        {"desktop",
         "spoil refused all B0",
         TEST_VOLTAGES_BACKDOOR,
         15,
         {"tube case: 27.6°C", "det. crystal: -35.0°C", "det. case: 30.0°C", "DPP board: 33.0°C"},
         306.15,
         30},
        {"desktop",
         "mend",
         TEST_VOLTAGES_BACKDOOR,
         10,
         {"|Tube voltage: 40.0 kV", "Tube current: 10.0 µA", "Tube case: 27.6°C",
          "|Humidity beside the detector box: 18%"},
         306.15,
         30},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(&row - cases);
        TDeviceRig rig(Settings(), {"--model", row.model});
        rig.instrument.Control(row.lacks);
        CUsbDevice& device = WithProfile(rig, [&](THardwareProfile& profile) { profile.testVolt = row.kind; });
        ASSERT_TRUE(rig.Prepare() && rig.Step(EDeviceMessage::Started, &CThreadDevice::RequestStart, 0ms));

        const std::optional<TTestValues> read = device.ReadTestValues();
        ASSERT_TRUE(read);
        ASSERT_EQ(read->values.size(), row.count);
        ASSERT_EQ(read->descriptions->size(), row.count);
        std::vector<std::string> lines;
        for (size_t i = 0; i < row.count; ++i) {
            const TTestValueInfo& info = read->descriptions->at(i);
            const std::string line =
                (info.beginsBlock ? "|" : "") + info.name + ": " + SafeFormat(info.format, read->values[i]);
            if (std::ranges::count(row.lines, line))
                lines.push_back(line);
        }
        EXPECT_EQ(lines, row.lines);

        const TSnapshotExtras extras = device.ReadAuxiliaryValues();
        EXPECT_DOUBLE_EQ(extras.detectorTemperature, row.kind == TEST_VOLTAGES_MINI ? 0 : 238.15);
        EXPECT_DOUBLE_EQ(extras.processorTemperature, row.processorTemperature);
        EXPECT_EQ(extras.atmosphere.temperature, row.air);
        EXPECT_EQ(extras.atmosphere.flags, row.air != 0 ? ATMOSPHERE_TEMPERATURE : 0);

        rig.instrument.Control("power off");
        EXPECT_FALSE(device.ReadTestValues());
    }
}

TEST_F(CUsbDeviceTest, DescriptionsThatCameInPartAreAskedForAgain) {
    TDeviceRig rig(Settings());
    rig.instrument.Control("spoil lost 4 B2 5");
    EXPECT_FALSE(rig.device.Instrument().ReadTestValues());
    EXPECT_EQ(rig.device.Instrument().ReadTestValues().value().values.size(), 10u);
}

TEST_F(CUsbDeviceTest, TheTubesHoursAreCountedByVoltage) {
    TDeviceRig rig(Settings());
    CUsbDevice& device = rig.device.Instrument();
    ASSERT_TRUE(device.SetTube(30, 10) && device.StartAcquisition());
    rig.instrument.Control("skip 5400");
    const TTubeStatistics statistics = device.ReadTubeStatistics().value();
    EXPECT_EQ(statistics.seconds[1], 5400u);
    EXPECT_EQ(statistics.TotalSeconds(), 5400u);
    EXPECT_EQ(std::pair(statistics.limits[0], statistics.limits[1]), std::pair(20.0, 40.0));
}
