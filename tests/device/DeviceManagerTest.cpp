#include "DeviceRig.h"

#include "device/DeviceManager.h"
#include "device/Ids.h"
#include "device/TubeGuard.h"
#include "platform/Files.h"
#include "simulator/SimulatedInstrument.h"
#include "support/TestServices.h"

#include <QSignalSpy>

using enum EDeviceMessage;

class CDeviceManagerTest : public testing::Test {
  protected:
    CSettings Devices() { return m_services.Settings().Root(DEVICES_REGISTRY_PATH); }
    const std::string& Caption() { return m_services.Notices().instrument; }
    const std::string& Serial() { return m_services.Services().workplace.GetCurrentProfile().serial; }
    std::vector<std::string> Told() {
        std::vector<std::string> texts;
        for (const CScriptedQuestions::TSeen& seen : std::exchange(m_services.Questions().told, {}))
            texts.push_back(seen.shown);
        return texts;
    }
    bool AwaitMessage() {
        return m_instrument.RunUntil([this] { return !m_services.Questions().told.empty(); });
    }
    void SwitchOn() {
        m_manager.StartDevice();
        Measure(*m_manager.GetDevice());
    }
    void Measure(CThreadDevice& device) {
        device.RequestSetChannels({2048, 0, 2047});
        device.SetStopRule(NO_STOP_RULE);
        device.RequestStart(0ms);
        device.RequestStartPolling();
        ASSERT_TRUE(m_instrument.RunUntil([&] { return !device.IsIdle(); }));
    }
    static std::filesystem::path RecordFile() { return DataRoot() / "Tubes in Doubt.txt"; }

    CTestServices m_services;
    CTestInstrument m_instrument;
    CTestWait m_wait;
    CDeviceManager m_manager{m_services, m_instrument, m_wait};
    const std::vector<std::string> WARNING{LoadText(TextOf(EDeviceError::TubeMayBeOn))};
    const std::vector<std::string> LAST_WARNING{LoadText(IDS_DEVICE_ENDS_IN_DOUBT)};
};

TEST_F(CDeviceManagerTest, TheProfileIsTheInstrumentsElseTheLastOnesElseTheDefault) {
    QSignalSpy profiles(&m_services.Services().changes, &CChanges::Profile);
    QSignalSpy finished(&m_manager, &CDeviceManager::InitializationFinished);
    m_instrument.Control("unplug");
    m_manager.StartDevice();
    EXPECT_EQ(Caption(), "Default instrument (not connected)");
    EXPECT_FALSE(m_manager.IsDeviceConnected());

    m_instrument.Control("plug");
    m_manager.StartInitialization();
    EXPECT_EQ(m_manager.GetDevice(), nullptr);
    m_manager.StartDevice();
    EXPECT_EQ(Caption(), "SIM-desktop (USB port 0)");
    EXPECT_EQ(Devices().GetText("", "Last Device"), "SIM-desktop");
    EXPECT_EQ(m_manager.GetDevice()->Index(), 1);
    const THardwareProfile own = m_manager.GetProfile();
    EXPECT_TRUE(own.shutter);

    for (const char* absence : {"power off", "unplug"}) {
        m_instrument.Control(absence);
        m_manager.StartDevice();
        EXPECT_EQ(Caption(), "SIM-desktop (not connected)");
        EXPECT_EQ(m_manager.GetProfile(), own);
    }
    EXPECT_EQ(profiles.count(), 4);
    EXPECT_EQ(finished.count(), 4);
    EXPECT_TRUE(Told().empty());
}

TEST_F(CDeviceManagerTest, AnInstrumentWithoutAUsableProfileWorksWithTheDefaultOne) {
    m_instrument.Control("memory damaged");
    m_manager.StartDevice();
    EXPECT_EQ(Caption(), "Default instrument (USB port 0)");
    EXPECT_EQ(Told(), std::vector{LoadText(IDS_DEVICE_PROFILE_DAMAGED)});

    m_instrument.Control("memory empty");
    m_manager.StartDevice();
    EXPECT_EQ(Caption(), "Default instrument (USB port 0)");
    EXPECT_TRUE(Told().empty());
}

TEST_F(CDeviceManagerTest, ATubeThatStaysOnIsStoppedAsSoonAsItCanBe) {
    const struct {
        const char* fault;
        const char* end;
        const char* doubtful;
    } cases[] = {
        {"spoil ignored all 04", "mend", "SIM-desktop (USB port 0)"},
        {"spoil lost all", "mend", "SIM-desktop (not connected)"},
        {"unplug", "plug", "SIM-desktop (not connected)"},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.fault);
        SwitchOn();
        m_instrument.Control(row.fault);
        m_manager.GetDevice()->RequestHighVoltageOff();
        const std::string doubt = row.doubtful + std::string(": X-RAYS MAY BE ON");
        ASSERT_TRUE(m_instrument.RunUntil([&] { return Caption() == doubt; }));
        const CTestInstrument::TTime begin = m_instrument.Now();
        ASSERT_TRUE(m_instrument.RunUntil([&] { return m_instrument.Now() - begin > 15s; }));
        EXPECT_EQ(Caption(), doubt);
        EXPECT_EQ(Told(), WARNING);
        EXPECT_TRUE(m_instrument.IsTubeOn());

        m_instrument.Control(row.end);
        const CTestInstrument::TTime mended = m_instrument.Now();
        ASSERT_TRUE(m_instrument.RunUntil([&] { return !m_instrument.IsTubeOn(); }));
        EXPECT_LT(m_instrument.Now() - mended, 5s);
        ASSERT_TRUE(m_instrument.RunUntil([&] { return Caption() == "SIM-desktop (USB port 0)"; }));
        EXPECT_TRUE(Told().empty());
        m_manager.ReleaseDevices();
        EXPECT_TRUE(Told().empty());
    }
}

TEST_F(CDeviceManagerTest, AnotherInstrumentDoesNotEndTheDoubt) {
    SwitchOn();
    m_instrument.Control("unplug");
    m_manager.StartDevice();
    m_instrument.Control("memory empty");
    m_instrument.SetBridge("OTHER");
    m_instrument.Control("plug");
    const CTestInstrument::TTime begin = m_instrument.Now();
    ASSERT_TRUE(m_instrument.RunUntil([&] { return m_instrument.Now() - begin > 10s; }));
    EXPECT_EQ(Caption(), "SIM-desktop (not connected): X-RAYS MAY BE ON");
    m_manager.StartDevice();
    EXPECT_EQ(Caption(), "Default instrument (USB port 0); SIM-desktop: X-RAYS MAY BE ON");
    EXPECT_EQ(Told(), WARNING);
    m_manager.ReleaseDevices();
    EXPECT_EQ(Told(), LAST_WARNING);
}

TEST_F(CDeviceManagerTest, InstrumentsWithoutAProfileAreToldApart) {
    m_instrument.Control("memory empty");
    SwitchOn();
    m_instrument.Control("unplug");
    m_manager.StartDevice();
    m_instrument.SetBridge("OTHER");
    m_instrument.Control("plug");
    m_manager.StartDevice();
    EXPECT_EQ(Caption(), "Default instrument (USB port 0); Default instrument: X-RAYS MAY BE ON");
    EXPECT_EQ(Told(), WARNING);
}

// Two instruments are pulled out of one computer while their tubes are on. Only the one that comes back is off then.
TEST_F(CDeviceManagerTest, EachInstrumentEndsItsOwnDoubt) {
    for (const bool isBackAtOnce : {false, true}) {
        SCOPED_TRACE(isBackAtOnce);
        m_instrument.SetBridge("FIRST");
        m_instrument.Control("plug");
        SwitchOn();
        const THardwareProfile first = m_manager.GetDevice()->Instrument().GetProfile();
        THardwareProfile second = first;
        second.serial = "SECOND";
        ASSERT_TRUE(m_manager.GetDevice()->Instrument().WriteProfileToDevice(second)); // which it has next time
        m_instrument.Control("unplug");
        ASSERT_TRUE(AwaitMessage());
        m_instrument.SetBridge("SECOND");
        m_instrument.Control("plug");

        SwitchOn();
        EXPECT_EQ(Caption(), "SECOND (USB port 0); SIM-desktop: X-RAYS MAY BE ON");
        ASSERT_TRUE(m_manager.GetDevice()->Instrument().WriteProfileToDevice(first));
        Told();
        m_instrument.Control("unplug");
        if (!isBackAtOnce) {
            ASSERT_TRUE(AwaitMessage());
            EXPECT_EQ(Caption(), "SECOND (not connected): X-RAYS MAY BE ON; SIM-desktop: X-RAYS MAY BE ON");
        }
        m_instrument.SetBridge("FIRST");
        m_instrument.Control("plug");
        EXPECT_TRUE(m_instrument.RunUntil([&] { return Caption() == "SECOND (not connected): X-RAYS MAY BE ON"; }));
        EXPECT_TRUE(AwaitMessage());
        EXPECT_EQ(Told(), WARNING);
        m_manager.ReleaseDevices();
        EXPECT_EQ(Told(), LAST_WARNING);
    }
}

// Two instruments. The one that is not lost comes first.
struct TTwoInstruments final : CPortOpener {
    TTwoInstruments(CTestInstrument& lost, CTestInstrument& other) : lost(lost), other(other) {}

    std::vector<TAttachedInstrument> FindInstruments() override {
        std::vector<TAttachedInstrument> attached;
        if (isOtherAttached)
            attached.push_back({"ttyUSB1", "OTHER"});
        if (!lost.FindInstruments().empty())
            attached.push_back({"ttyUSB2", "LOST"});
        return attached;
    }
    TResult<std::shared_ptr<CDevicePort>> Open(const std::filesystem::path& port) override {
        return (port == "ttyUSB1" ? other : lost).Open(port);
    }
    bool Wait(std::chrono::milliseconds time, const std::stop_token& stop) override { return lost.Wait(time, stop); }

    CTestInstrument& lost;
    CTestInstrument& other;
    bool isOtherAttached = false;
};

TEST_F(CDeviceManagerTest, TheEndConnectsToNoInstrumentButTheLostOne) {
    CTestInstrument other({"--model", "camera"});
    TTwoInstruments ports(m_instrument, other);
    CDeviceManager manager(m_services, ports, m_wait);
    manager.StartDevice();
    ASSERT_TRUE(manager.GetDevice()->Instrument().StartAcquisition());
    m_instrument.Control("unplug");
    ports.isOtherAttached = true;
    manager.ReleaseDevices();
    EXPECT_EQ(Told(), LAST_WARNING);
    EXPECT_EQ(other.Commands().size(), 0);
}

TEST_F(CDeviceManagerTest, TheSearchForALostInstrumentLeavesOthersAsTheyAre) {
    CTestInstrument other({"--model", "camera"});
    TTwoInstruments ports(m_instrument, other);
    CDeviceManager manager(m_services, ports, m_wait);
    for (const bool isTubeOn : {true, false}) {
        SCOPED_TRACE(isTubeOn);
        ports.isOtherAttached = false;
        manager.StartDevice();
        ASSERT_EQ(Caption(), "SIM-desktop (USB port 2)");
        ASSERT_TRUE(!isTubeOn || manager.GetDevice()->Instrument().StartAcquisition());
        // Somebody measures with the other one.
        CTubeRecord tubes(m_services.Folder() / "other tubes");
        CUsbDevice user(other, other.FindInstrument(), m_services.Settings(), tubes);
        ASSERT_TRUE(user.Initialize() && user.StartAcquisition());
        user.ClosePort();
        ports.isOtherAttached = true;
        other.ForgetCommands();

        m_instrument.Control("unplug");
        manager.GetDevice()->RequestReinitialize();
        ASSERT_TRUE(m_instrument.RunUntil([&] { return Caption().starts_with("SIM-desktop (not connected)"); }));
        const CTestInstrument::TTime lost = m_instrument.Now();
        ASSERT_TRUE(m_instrument.RunUntil([&] { return m_instrument.Now() - lost > 10s; }));
        m_instrument.Control("plug");
        ASSERT_TRUE(m_instrument.RunUntil([&] { return Caption() == "SIM-desktop (USB port 2)"; }));
        EXPECT_FALSE(m_instrument.IsTubeOn());

        EXPECT_EQ(other.Commands().size(), 0);
        Told();
    }
}

TEST_F(CDeviceManagerTest, TheNextStartSwitchesOffWhatWasLeftOn) {
    CTestInstrument other({"--model", "camera"});
    TTwoInstruments ports(m_instrument, other);
    const auto start = [&](std::string_view caption) {
        auto manager = std::make_unique<CDeviceManager>(m_services, ports, m_wait);
        manager->StartDevice();
        EXPECT_EQ(Caption(), caption);
        return manager;
    };
    auto manager = start("SIM-desktop (USB port 2)");
    ASSERT_TRUE(manager->GetDevice()->Instrument().StartAcquisition());
    m_instrument.Control("unplug");
    manager->ReleaseDevices();
    EXPECT_EQ(Told(), LAST_WARNING);
    ports.isOtherAttached = true;

    // It is still not there. The user does not know, or has switched it off.
    const std::string doubt = "SIM-camera (USB port 1); SIM-desktop: X-RAYS MAY BE ON";
    m_services.Questions().answers = {{IDS_DEVICE_LEFT_IN_DOUBT, {EAnswer::No, EAnswer::Yes}}};
    start(doubt)->ReleaseDevices();
    EXPECT_EQ(Told(), LAST_WARNING);
    manager = start(doubt);
    EXPECT_TRUE(m_instrument.RunUntil([&] { return Caption() == "SIM-camera (USB port 1)"; }));
    manager->ReleaseDevices();
    manager.reset();
    EXPECT_TRUE(Told().empty());
    start("SIM-camera (USB port 1)")->ReleaseDevices();

    m_instrument.Control("plug");
    ASSERT_TRUE(m_instrument.IsTubeOn());
    CTubeRecord(RecordFile()).SetOn("LOST", "SIM-desktop", CTubeGuard::NO_PORT); // then that program was killed
    start("SIM-camera (USB port 1)")->ReleaseDevices();
    EXPECT_FALSE(m_instrument.IsTubeOn());
    EXPECT_TRUE(Told().empty());
}

TEST_F(CDeviceManagerTest, TheUserEndsOnlyTheDoubtThatWasAskedFor) {
    m_instrument.Control("unplug");
    for (const char* lost : {"SIM-1", "SIM-2"})
        CTubeRecord(RecordFile()).SetOn(lost, lost, CTubeGuard::NO_PORT); // then the program was killed
    m_services.Questions().answers = {{IDS_DEVICE_LEFT_IN_DOUBT, {EAnswer::No, EAnswer::Yes}}};
    CDeviceManager(m_services, m_instrument, m_wait).StartDevice();
    EXPECT_EQ(CTubeRecord(RecordFile()).Doubts(), (std::map<std::string, std::string>{{"SIM-1", "SIM-1"}}));
}

TEST_F(CDeviceManagerTest, ALostInstrumentIsSwitchedOffWhileTheNextOneIsUsed) {
    CTestInstrument next({"--model", "camera"});
    TTwoInstruments ports(m_instrument, next);
    CDeviceManager manager(m_services, ports, m_wait);
    for (const bool isMeasuring : {false, true}) {
        SCOPED_TRACE(isMeasuring);
        ports.isOtherAttached = false;
        manager.StartDevice();
        ASSERT_TRUE(manager.GetDevice()->Instrument().StartAcquisition());
        m_instrument.Control("unplug");
        ports.isOtherAttached = true;
        manager.StartDevice();
        EXPECT_EQ(Caption(), "SIM-camera (USB port 1); SIM-desktop: X-RAYS MAY BE ON");
        if (isMeasuring)
            Measure(*manager.GetDevice());
        m_instrument.Control("plug");
        CRecorder window;
        EXPECT_TRUE(m_instrument.RunUntil([&] {
            if (!isMeasuring) // a window may ask so often that the device has no rest
                manager.GetDevice()->RequestTubeStats(window.Address());
            return !m_instrument.IsTubeOn();
        }));
        EXPECT_EQ(next.IsTubeOn(), isMeasuring);
        Told();
    }
}

TEST_F(CDeviceManagerTest, APulledCableIsToldAndTheNextConnectionSwitchesOff) {
    SwitchOn();
    const std::shared_ptr<CThreadDevice> first = m_manager.GetDevice();
    m_instrument.Control("unplug");
    const std::string doubt = "SIM-desktop (not connected): X-RAYS MAY BE ON";
    ASSERT_TRUE(m_instrument.RunUntil([&] { return Caption() == doubt; }) && AwaitMessage());
    EXPECT_EQ(Told(), WARNING);
    EXPECT_TRUE(WARNING[0].starts_with("X-rays may still be on; switch off at the instrument"));
    EXPECT_TRUE(m_instrument.IsTubeOn());

    // The status line keeps it up through any number of vain tries.
    m_manager.StartDevice();
    m_manager.StartDevice();
    EXPECT_TRUE(Told().empty());
    EXPECT_EQ(Caption(), doubt);

    m_instrument.Control("plug");
    m_manager.StartDevice();
    EXPECT_EQ(Caption(), "SIM-desktop (USB port 0)");
    EXPECT_FALSE(m_instrument.IsTubeOn() || first->Instrument().IsConnected());
    EXPECT_TRUE(Told().empty());
}

TEST_F(CDeviceManagerTest, ARestartOrTheEndSwitchesOffOrWarns) {
    for (const auto& [end, warning] :
         {std::pair{&CDeviceManager::StartDevice, WARNING}, {&CDeviceManager::ReleaseDevices, LAST_WARNING}}) {
        for (const std::string fault : {"mend", "spoil lost all 04", "spoil lost all"}) {
            SCOPED_TRACE(fault);
            m_instrument.Control("mend");
            SwitchOn();
            // Somebody holds the device, and its notifications.
            const std::shared_ptr<CThreadDevice> device = m_manager.GetDevice();
            CRecorder window;
            device->SetNotifyWindow(window.Address());
            m_instrument.Control(fault);
            (m_manager.*end)();
            EXPECT_EQ(m_instrument.IsTubeOn(), fault != "mend");
            EXPECT_EQ(Told(), fault != "mend" ? warning : std::vector<std::string>());
        }
    }
}

TEST_F(CDeviceManagerTest, TheEndWarnsOfATubeThatWasLostBeforeAVainConnection) {
    for (const bool isFoundAtLast : {false, true}) {
        m_instrument.Control("plug");
        SwitchOn();
        m_instrument.Control("unplug");
        m_manager.StartDevice();
        EXPECT_EQ(Told(), WARNING);
        if (isFoundAtLast) {
            m_instrument.Control("plug");
            m_manager.StartInitialization();
        }
        m_manager.ReleaseDevices();
        EXPECT_EQ(m_instrument.IsTubeOn(), !isFoundAtLast);
        EXPECT_EQ(Told(), isFoundAtLast ? std::vector<std::string>() : LAST_WARNING);
    }
}

TEST_F(CDeviceManagerTest, TheWarningAtTheEndCanWaitUntilAllIsSaved) {
    SwitchOn();
    m_instrument.Control("spoil lost all 04");
    m_manager.SwitchOff();
    m_manager.SwitchOff();
    EXPECT_TRUE(Told().empty());
    m_manager.ReleaseDevices();
    EXPECT_EQ(Told(), LAST_WARNING);
}

TEST_F(CDeviceManagerTest, AnInstrumentThatIsSwitchedOnLaterBringsItsProfileBeforeTheAnswer) {
    m_instrument.Control("power off");
    m_manager.StartDevice();
    EXPECT_EQ(Serial(), "Default");
    m_instrument.Control("power on");

    struct TStarter : CDeviceListener {
        CDeviceManager* manager;
        std::optional<bool> hasShutter;
        void OnDeviceMessage(const TDeviceNotification& notification) override {
            if (notification.message == Reinitialized)
                hasShutter = manager->GetProfile().shutter;
            else if (notification.As<EDeviceError>() == EDeviceError::NotInitialized)
                manager->GetDevice()->RequestReinitialize();
        }
    } starter;
    starter.manager = &m_manager;
    m_manager.GetDevice()->SetNotifyWindow(starter.Address());
    m_manager.GetDevice()->RequestCheckReady();
    ASSERT_TRUE(m_instrument.RunUntil([&] { return starter.hasShutter.has_value(); }));
    EXPECT_TRUE(*starter.hasShutter);
}

TEST_F(CDeviceManagerTest, APortThatDoesNotOpenIsExplained) {
    m_manager.StartDevice();
    for (const auto& [reason, caption] : {std::pair{EACCES, "SIM-desktop (not connected: no access to its port)"},
                                          {EBUSY, "SIM-desktop (not connected: another program uses it)"}}) {
        m_instrument.RefuseOpening(SystemError(reason));
        m_manager.StartDevice();
        EXPECT_EQ(Caption(), caption);
        m_manager.GetDevice()->RequestReinitialize();
        ASSERT_TRUE(AwaitMessage());
        const std::string text = Told().at(0);
        EXPECT_NE(text.find("ttyUSB0"), text.npos) << text;
        EXPECT_NE(text.find(SystemError(reason).text), text.npos) << text;
    }
}

TEST_F(CDeviceManagerTest, AProfileIsWrittenToItsOwnInstrumentOnlyAndCompared) {
    QSignalSpy restarts(&m_manager, &CDeviceManager::RestartRequested);
    m_manager.StartDevice();
    THardwareProfile profile = m_manager.GetProfile();
    profile.film = "Mylar";
    THardwareProfile foreign = profile;
    foreign.serial = "sim-desktop";
    const auto write = [this](const THardwareProfile& written) {
        const TStatus status = m_manager.WriteProfileToDevice(written, CDeviceManager::ERestart::Yes);
        return status ? "" : status.Error().text;
    };
    EXPECT_EQ(write(foreign), LoadText(IDS_DEVICE_PROFILE_FOREIGN));
    EXPECT_EQ(m_instrument.CountCommands(CMD_WRITE_MEMORY), 0);
    m_instrument.Control("spoil ignored 1 22 3");
    EXPECT_EQ(write(profile), LoadText(IDS_DEVICE_PROFILE_NOT_WRITTEN));
    EXPECT_EQ(write(profile), "");

    m_manager.StartDevice();
    EXPECT_EQ(m_manager.GetProfile().film, "Mylar");
    EXPECT_EQ(restarts.count(), 1);
}

TEST_F(CDeviceManagerTest, EachInstrumentCountsItsMeasurementsUnderAHarmlessName) {
    m_manager.StartDevice();
    EXPECT_EQ(m_manager.NextAcquisitionId(), 1);
    EXPECT_EQ(m_manager.NextAcquisitionId(), 2);
    for (const auto& [serial, section] : {std::pair{"..\\A/1", ".._A_1"}, {"..", "__"}, {"", "Default"}}) {
        THardwareProfile profile = m_manager.GetProfile();
        profile.serial = serial;
        ASSERT_TRUE(m_manager.GetDevice()->Instrument().WriteProfileToDevice(profile));
        m_manager.StartDevice();
        EXPECT_EQ(m_manager.NextAcquisitionId(), 1);
        EXPECT_EQ(Devices().GetInt(section, "AcqId"), 1) << serial;
        EXPECT_TRUE(Devices().HasValue(section, "Profile3"));
    }
}

// The same through a real port, to the simulator's own process.
TEST_F(CDeviceManagerTest, FindsLosesAndFindsAnInstrumentOnASerialPort) {
    const std::string link = m_services.Folder() / "port7";
    CSimulatedInstrument instrument({"--link", link.c_str(), "--rate", "921600", "--line", "timed"});
    setenv("WYV_INSTRUMENT_PORT", link.c_str(), 1);
    CSerialPortOpener ports;
    CDeviceManager manager(m_services, ports, m_wait);
    manager.StartDevice();
    EXPECT_EQ(Caption(), "SIM-desktop (USB port 7)");

    manager.GetDevice()->SetStopRule(NO_STOP_RULE);
    manager.GetDevice()->RequestSetChannels({2048, 0, 2047});
    manager.GetDevice()->RequestStart(0ms);
    manager.GetDevice()->RequestStartPolling();
    ASSERT_TRUE(m_instrument.RunUntil([&] { return manager.GetDevice()->ReadTimes().realTime > 0; }));
    ASSERT_TRUE(instrument.Control("unplug") && AwaitMessage());
    EXPECT_EQ(Told(), WARNING);
    EXPECT_TRUE(instrument.IsTubeOn());

    ASSERT_TRUE(instrument.Control("plug"));
    manager.StartDevice();
    EXPECT_EQ(Caption(), "SIM-desktop (USB port 7)");
    EXPECT_FALSE(instrument.IsTubeOn());

    // The status line tells the truth while nothing is measured, too.
    ASSERT_TRUE(instrument.Control("unplug"));
    ASSERT_TRUE(m_instrument.RunUntil([&] { return Caption() == "SIM-desktop (not connected)"; }));
    const QSignalSpy finished(&manager, &CDeviceManager::InitializationFinished);
    ASSERT_TRUE(instrument.Control("plug"));
    ASSERT_TRUE(m_instrument.RunUntil([&] { return Caption() == "SIM-desktop (USB port 7)"; }));
    EXPECT_EQ(finished.count(), 1) << "the camera, which was lost too, waits for it";
    EXPECT_TRUE(Told().empty());
    unsetenv("WYV_INSTRUMENT_PORT");
}
