#include "device/DeviceRig.h"
#include "support/Controls.h"
#include "support/TestServices.h"

#include "common/Ids.h"
#include "common/ui/BalloonMsg.h"
#include "device/DppEntries.h"
#include "device/Ids.h"
#include "device/ui/DppSettingsDialog.h"
#include "device/ui/MonitorWindows.h"

#include <QScreen>

using enum EDppParameter;

namespace {

QTimer& TimerOf(const CMonitorWindowBase& monitor) {
    return *monitor.findChild<QTimer*>(QString(), Qt::FindDirectChildrenOnly);
}

// Null until the first read has been answered.
CDialog* PageOf(const CDppSettingsHostDialog& host) {
    return host.findChild<CDialog*>();
}

// The device manager on a simulated instrument.
struct TBench {
    explicit TBench(std::initializer_list<const char*> options = {}) : instrument(options) {
        QObject::connect(&devices, &CDeviceManager::DppSettingsChanged, [this] { ++clears; });
        devices.StartDevice();
    }

    // Returns when the device has served all requests, and those that their answers have brought.
    void Settle() {
        for (int round = 0; round < 3; ++round) {
            CRecorder looker;
            devices.GetDevice()->RequestTubeStats(looker.Address());
            ASSERT_TRUE(instrument.RunUntil([&] { return !looker.received.empty(); }));
        }
    }
    void Measure(double voltage) {
        CThreadDevice& device = *devices.GetDevice();
        device.SetStopRule(NO_STOP_RULE);
        device.RequestOpenShutter();
        device.RequestSetTubeVoltage(voltage);
        device.RequestSetTubeCurrent(12.5);
        device.RequestSetChannels({2048, 0, 2047});
        device.RequestStart(0ms);
        device.RequestStartPolling();
        ASSERT_TRUE(instrument.RunUntil([&] { return !device.IsIdle(); }));
        isMeasuring = true;
    }

    // Its timer is fired by hand.
    void Open(CMonitorWindowBase& monitor) {
        monitor.show();
        EXPECT_TRUE(TimerOf(monitor).isActive());
        TimerOf(monitor).stop();
        Settle();
    }
    std::unique_ptr<CDppSettingsHostDialog> OpenSettings() {
        auto host = std::make_unique<CDppSettingsHostDialog>(
            app, devices, [this] { return isMeasuring; }, nullptr);
        host->show();
        Settle();
        return host;
    }

    CTestServices app{ELaunchMode::Home};
    CTestInstrument instrument;
    CTestWait wait;
    CDeviceManager devices{app, instrument, wait};
    bool isMeasuring = false;
    int clears = 0;
};

void Fire(CMonitorWindowBase& monitor) {
    QMetaObject::invokeMethod(&TimerOf(monitor), "timeout");
}

// Labels and values side by side; or the message.
std::vector<std::string> Lines(const CMonitorWindowBase& monitor) {
    if (monitor.Control(IDC_MONITOR_MESSAGE)->isVisible())
        return {monitor.GetText(IDC_MONITOR_MESSAGE)};
    const QStringList labels = monitor.Control<QLabel>(IDC_MONITOR_LABELS)->text().split(u'\n');
    const QStringList values = monitor.Control<QLabel>(IDC_MONITOR_VALUES)->text().split(u'\n');
    EXPECT_EQ(labels.size(), values.size());
    std::vector<std::string> lines;
    for (qsizetype i = 0; i < labels.size(); ++i)
        lines.push_back((labels[i] + values.value(i)).toStdString());
    return lines;
}

bool ShowsNoData(const CMonitorWindowBase& monitor) {
    return Lines(monitor) == std::vector{LoadText(IDS_MONITOR_NO_DATA)};
}

} // namespace

TEST(Monitors, TestValuesFollowAMeasurementAndTheWindowNeverShrinks) {
    TBench bench;
    bench.Measure(40);
    CTestValuesWindow window(bench.devices, nullptr);
    bench.Open(window);
    SavePicture(window, "test-values");
    EXPECT_EQ(TimerOf(window).interval(), 933);
    const std::vector<std::string> lines = Lines(window);
    ASSERT_EQ(lines.size(), 13u);
    EXPECT_EQ(std::vector(lines.begin(), lines.begin() + 5),
              (std::vector<std::string>{"Tube voltage:40.0 kV", "Tube current:12.5 µA", "Tube case:28.0°C", "",
                                        "Detector crystal:-35.0°C"}));
    EXPECT_EQ(lines.back(), "Humidity beside the detector box:18%");

    // Of more values the first 32 are shown; then the usual ones again.
    const QSize usual = window.size();
    bench.devices.GetDevice()->RequestStop();
    bench.instrument.Control("values 40");
    bench.devices.StartDevice();
    bench.Settle();
    SavePicture(window, "test-values-32");
    EXPECT_EQ(Lines(window).front(), "Tube voltage:0.0 kV");
    EXPECT_EQ(Lines(window).back(), "Spare input 32:32.00 V");
    const QSize large = window.size();
    EXPECT_GT(large.height(), usual.height());
    bench.instrument.Control("values 10");
    bench.devices.StartDevice();
    bench.Settle();
    SavePicture(window, "test-values-grown");
    EXPECT_EQ(Lines(window).size(), 13u);
    EXPECT_EQ(window.size(), large);
}

TEST(Monitors, TubeStatisticsCountHoursByVoltage) {
    TBench bench;
    CTubeStatsWindow window(bench.devices, nullptr);
    bench.Open(window);
    bench.Measure(30);
    bench.instrument.Control("skip 5400");
    Fire(window);
    bench.Settle();
    SavePicture(window, "tube-statistics");
    EXPECT_EQ(Lines(window), (std::vector<std::string>{"Total working time:1.5 h", "up to 20 kV:0.0 h",
                                                       "20 to 40 kV:1.5 h", "above 40 kV:0.0 h"}));
}

TEST(Monitors, ShowNoDataWithoutTheInstrumentAndReturnWithIt) {
    TBench bench;
    CTestValuesWindow values(bench.devices, nullptr);
    CTubeStatsWindow statistics(bench.devices, nullptr);
    bench.Open(values);
    bench.Open(statistics);
    bench.instrument.Control("unplug");
    Fire(values);
    Fire(statistics);
    bench.Settle();
    SavePicture(values, "monitor-no-data");
    EXPECT_TRUE(ShowsNoData(values) && ShowsNoData(statistics));

    bench.instrument.Control("plug");
    bench.devices.StartDevice();
    bench.Settle();
    EXPECT_FALSE(ShowsNoData(values) || ShowsNoData(statistics));
    EXPECT_TRUE(bench.app.Questions().told.empty());
}

TEST(Monitors, AskOnceAndDoNotLeaveOverdueValuesStanding) {
    TBench bench;
    CTestValuesWindow window(bench.devices, nullptr);
    bench.Open(window);
    bench.instrument.ForgetCommands();
    Fire(window);
    // The device answers, but its answer is not handled yet.
    ASSERT_TRUE(bench.instrument.BlockUntil([&] { return bench.instrument.CountCommands(CMD_T4_VALUES) == 1; }));
    Fire(window);
    EXPECT_FALSE(ShowsNoData(window));
    Fire(window);
    EXPECT_TRUE(ShowsNoData(window));
    bench.Settle();
    EXPECT_FALSE(ShowsNoData(window));
    EXPECT_EQ(bench.instrument.CountCommands(CMD_T4_VALUES), 1);
}

TEST(Monitors, ALineBreakInANameMovesNoValue) {
    const std::vector<TTestValueInfo> descriptions = {{.name = "A\nB", .format = "%.0f\n"},
                                                      {.name = "C", .format = "%.0f"}};
    const auto text = FormatTestValues({std::make_shared<std::vector<TTestValueInfo>>(descriptions), {1, 2}});
    EXPECT_EQ(text->labels + text->values, "A B:\nC:1 \n2");
}

TEST(PulseProcessorWindow, EveryKindHasItsPageAndAnUntouchedWriteChangesNoByte) {
    const std::tuple<const char*, const char*, int> cases[] = {
        {"--model", "old", IDD_DPP_FAST_ADC},   {"--firmware", "1", IDD_DPP_VERSION_1},
        {"--firmware", "2", IDD_DPP_VERSION_2}, {"--firmware", "3", IDD_DPP_VERSION_3},
        {"--firmware", "4", IDD_DPP_VERSION_4}, {"--firmware", "5", IDD_DPP_UNSUPPORTED},
    };
    for (const auto& [option, value, page] : cases) {
        SCOPED_TRACE(value);
        TBench bench({option, value});
        const auto host = bench.OpenSettings();
        ASSERT_TRUE(PageOf(*host));
        EXPECT_EQ(PageOf(*host)->Id(), page);
        SavePicture(*host, std::string("pulse-processor-") + value);
        for (const int button : {IDC_DPP_WRITE, IDC_DPP_EXPORT, IDC_DPP_IMPORT})
            EXPECT_EQ(IsEnabled(*host, button), page != IDD_DPP_UNSUPPORTED);
        if (page == IDD_DPP_UNSUPPORTED)
            continue;

        const std::vector<std::string> before = bench.instrument.State().slots;
        Click(*host, IDC_DPP_WRITE);
        EXPECT_FALSE(IsEnabled(*host, IDC_DPP_WRITE));
        bench.Settle();
        EXPECT_EQ(bench.instrument.CountCommands(CMD_WRITE_SLOT) + bench.instrument.CountCommands(CMD_WRITE_SETTINGS),
                  1);
        EXPECT_EQ(bench.instrument.State().slots, before);
        EXPECT_TRUE(IsEnabled(*host, IDC_DPP_WRITE));
    }
}

TEST(PulseProcessorWindow, RefusesWhatDoesNotFitAndWritesTheRest) {
    TBench bench;
    const auto host = bench.OpenSettings();
    Click(*host, IDC_DPP_SLOT_FIRST + 2);
    bench.Settle();
    EXPECT_EQ(bench.instrument.State().activeSlot, 2);
    EXPECT_EQ(bench.clears, 2);

    const CDialog& page = *PageOf(*host);
    Type(page, FieldOf(SlowK1), "abc");
    EXPECT_EQ(page.GetText(FieldOf(SlowK2)), "");
    Type(page, FieldOf(SlowK1), "100");
    EXPECT_EQ(page.GetText(FieldOf(SlowK2)), "32668");
    Type(page, FieldOf(EnergyScale), "100");
    Type(page, FieldOf(BaseLineOffset), "100");

    const std::pair<int, const char*> wrong[] = {
        {FieldOf(DeadTime), "70000"}, {FieldOf(BaseLineOffset), "101"}, {FieldOf(RawDelay), "256"},
        {FieldOf(SlowK1), "32769"},   {FieldOf(Tau), "131072"},         {FieldOf(Tau), "0.001"},
        {FieldOf(ResetTime), "-1"},   {FieldOf(ResetTime), "1.5"},      {FieldOf(ResetTime), ""},
    };
    for (const auto& [field, text] : wrong) {
        SCOPED_TRACE(text);
        const std::string former = page.GetText(field);
        Type(page, field, text);
        Click(*host, IDC_DPP_WRITE);
        EXPECT_NE(BalloonText().find(LoadText(IDS_VALUE_NOT_VALID)), std::string::npos);
        EXPECT_EQ(host->focusWidget(), page.Control(field));
        HideBalloon();
        Type(page, field, former);
    }
    bench.Settle();
    EXPECT_EQ(bench.instrument.CountCommands(CMD_WRITE_SLOT), 0);

    Type(page, FieldOf(Tau), "2.5");
    Choose(page, FieldOf(Channels), 0);
    Click(*host, IDC_DPP_WRITE);
    bench.Settle();
    const std::vector<std::string> slots = bench.instrument.State().slots;
    TDppSettings expected = {{SlowK1, 100},      {SlowK2, 32668},       {Tau, 320},
                             {EnergyScale, 100}, {BaseLineOffset, 100}, {Channels, 2}};
    expected.merge(DecodeDppSettings({0, 4, slots[0]}));
    EXPECT_EQ(DecodeDppSettings({2, 4, slots[2]}), expected);
    EXPECT_TRUE(bench.OpenSettings()->IsChecked(IDC_DPP_SLOT_FIRST + 2));
}

TEST(PulseProcessorWindow, AFirstGenerationFieldTakes31BitsAndAListNeedsARow) {
    const auto wrongEntry = [](const TDppEntries& entries, const TDppSettingsBlock& block) {
        const auto collected = CollectDppSettings(entries, block);
        const auto* wrong = std::get_if<TDppWrongEntry>(&collected);
        return wrong ? std::optional(wrong->parameter) : std::nullopt;
    };
    const TDppSettingsBlock first{0, 0, std::string(40, '\0')};
    TDppEntries entries = DppEntriesOf(first);
    EXPECT_EQ(wrongEntry(entries, first), Tau);
    entries[Tau] = "1";
    entries[DeadTime] = "2147483647";
    EXPECT_EQ(wrongEntry(entries, first), std::nullopt);
    entries[DeadTime] = "2147483648";
    EXPECT_EQ(wrongEntry(entries, first), DeadTime);

    const TDppSettingsBlock oddChannels{0, 2, std::string(101, '\1')};
    EXPECT_EQ(wrongEntry(DppEntriesOf(oddChannels), oddChannels), Channels);
}

TEST(PulseProcessorWindow, OnlyLooksDuringAMeasurement) {
    TBench bench;
    bench.Measure(40);
    bench.instrument.ForgetCommands();
    const auto host = bench.OpenSettings();
    SavePicture(*host, "pulse-processor-measuring");
    EXPECT_FALSE(IsEnabled(*host, IDC_DPP_WRITE));

    // The measurement ends while a slot is read; the next begins while one is read.
    Click(*host, IDC_DPP_SLOT_FIRST + 1);
    bench.isMeasuring = false;
    bench.Settle();
    EXPECT_TRUE(IsEnabled(*host, IDC_DPP_WRITE));
    Click(*host, IDC_DPP_READ);
    bench.isMeasuring = true;
    bench.Settle();

    EXPECT_EQ(bench.instrument.CountCommands(CMD_READ_SLOT), 3);
    EXPECT_EQ(bench.instrument.CountCommands(CMD_SET_ACTIVE_SLOT), 0);
    EXPECT_EQ(bench.clears, 0);
    EXPECT_TRUE(bench.instrument.IsTubeOn());
}

TEST(PulseProcessorWindow, AFailureIsToldOnceAndLeavesTheWindowUsable) {
    TBench bench;
    const auto host = bench.OpenSettings();
    auto& told = bench.app.Questions().told;
    bench.instrument.Control("spoil lost all 13");
    Click(*host, IDC_DPP_SLOT_LAST);
    bench.Settle();
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told[0].shown, LoadText(TextOf(EDeviceError::ReadSlot)));
    EXPECT_TRUE(host->IsChecked(IDC_DPP_SLOT_FIRST));

    bench.instrument.Control("mend");
    bench.instrument.Control("power off");
    Type(*PageOf(*host), FieldOf(DeadTime), "77");
    Click(*host, IDC_DPP_WRITE);
    bench.Settle();
    EXPECT_EQ(told.size(), 2u);
    EXPECT_EQ(PageOf(*host)->GetText(FieldOf(DeadTime)), "77");

    // Only the write is lost: the page shows what the instrument holds.
    bench.instrument.Control("power on");
    bench.instrument.Control("spoil lost all 14");
    Click(*host, IDC_DPP_WRITE);
    bench.Settle();
    ASSERT_EQ(told.size(), 3u);
    EXPECT_EQ(told[2].shown, LoadText(TextOf(EDeviceError::WriteSlot)));
    EXPECT_EQ(PageOf(*host)->GetText(FieldOf(DeadTime)), "200");
    EXPECT_TRUE(IsEnabled(*host, IDC_DPP_WRITE));
}

TEST(PulseProcessorWindow, FollowsTheInstrumentThatIsConnected) {
    TBench bench;
    ASSERT_TRUE(bench.app.Settings().SetInt("Properties", "DppSettings.LastSlot", 4));
    const auto host = bench.OpenSettings();
    EXPECT_TRUE(host->IsChecked(IDC_DPP_SLOT_FIRST));
    const int height = host->height();
    for (const Qt::Key key : {Qt::Key_Escape, Qt::Key_Return})
        QTest::keyClick(PageOf(*host)->Control(FieldOf(Tau)), key);
    EXPECT_TRUE(host->isVisible() && IsEnabled(*host, IDC_DPP_WRITE));

    bench.instrument.Control("unplug");
    bench.devices.StartDevice();
    SavePicture(*host, "pulse-processor-none");
    EXPECT_EQ(PageOf(*host)->Id(), IDD_DPP_NO_DEVICE);
    EXPECT_LT(host->height(), height);
    EXPECT_FALSE(host->Control(IDC_DPP_SLOT_FIRST)->isVisible() || IsEnabled(*host, IDC_DPP_WRITE) ||
                 IsEnabled(*host, IDC_DPP_EXPORT));

    const QRect screen = host->screen()->availableGeometry();
    host->move(screen.center());
    bench.instrument.Control("plug");
    bench.devices.StartDevice();
    bench.Settle();
    SavePicture(*host, "pulse-processor-back");
    EXPECT_EQ(PageOf(*host)->Id(), IDD_DPP_VERSION_4);
    EXPECT_TRUE(screen.contains(host->geometry()));
}

TEST(PulseProcessorWindow, Version3FollowsItsFourSwitches) {
    TBench bench({"--firmware", "3"});
    const auto host = bench.OpenSettings();
    const CDialog& page = *PageOf(*host);
    const std::tuple<int, int, std::vector<int>> switches[] = {
        {FieldOf(EdgeMode), 1, {FieldOf(EdgeParameter)}},
        {FieldOf(K1Stepping), 1, {FieldOf(SlowK1End), FieldOf(SlowStep)}},
        {FieldOf(BaseLineMode), 0, {FieldOf(FixedBaseLine)}},
        {FieldOf(Feedback), 1, {FieldOf(FeedbackCoefficient), FieldOf(FeedbackStartTime)}},
    };
    EXPECT_EQ(page.GetText(IDC_DPP_SLOW_TIME_LABEL), "Slow time:");
    for (const auto& [list, row, fields] : switches) {
        const auto isEnabled = [&](int field) { return IsEnabled(page, field); };
        EXPECT_TRUE(std::ranges::none_of(fields, isEnabled)) << list;
        Choose(page, list, row);
        EXPECT_TRUE(std::ranges::all_of(fields, isEnabled)) << list;
    }
    EXPECT_EQ(page.GetText(IDC_DPP_SLOW_TIME_LABEL), "Timeout:");
    Click(*host, IDC_DPP_WRITE);
    bench.Settle();
    EXPECT_EQ(bench.instrument.State().slots[0][45], '\xCE');
}

TEST(PulseProcessorWindow, ExportsWhatIsShownAndImportsWithoutSending) {
    TBench bench;
    const auto host = bench.OpenSettings();
    const CDialog& page = *PageOf(*host);
    const std::filesystem::path file = bench.app.Folder() / "slot.ini";
    CDialogScript script;
    Type(page, FieldOf(DeadTime), "x");
    Click(*host, IDC_DPP_EXPORT); // brings no file dialog
    Type(page, FieldOf(DeadTime), "77");
    script.Expect<QFileDialog>([&](QFileDialog& dialog) {
        EXPECT_EQ(dialog.findChild<QLineEdit*>()->text().toStdString(), "SIM-desktop slot 1 version 4.ini");
        NameFile(file)(dialog);
    });
    Click(*host, IDC_DPP_EXPORT);

    Type(page, FieldOf(DeadTime), "5");
    script.Expect<QFileDialog>(NameFile(file));
    Click(*host, IDC_DPP_IMPORT);
    EXPECT_EQ(page.GetText(FieldOf(DeadTime)), "77");

    ASSERT_TRUE(ReplaceWholeFile(file, "[FastADC]\n"));
    script.Expect<QFileDialog>(NameFile(file));
    Click(*host, IDC_DPP_IMPORT);
    EXPECT_EQ(bench.app.Questions().told.size(), 1u);
    EXPECT_EQ(page.GetText(FieldOf(DeadTime)), "77");
    bench.Settle();
    EXPECT_EQ(bench.instrument.CountCommands(CMD_WRITE_SLOT), 0);
}
