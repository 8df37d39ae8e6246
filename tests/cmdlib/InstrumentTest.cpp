#include "cmdlib/WyvUSB.h"
#include "cmdlib/port/SerialPort.h"
#include "simulator/SimulatedInstrument.h"
#include "support/Fixture.h"

#include <gtest/gtest.h>

#include <atomic>
#include <fstream>
#include <thread>

#include <fcntl.h>
#include <sys/ioctl.h>
#include <unistd.h>

// The library talks to the simulated instrument as the programs do.
class CInstrumentTest : public testing::Test {
  protected:
    void SetUp() override { Connect(m_instrument); }
    void TearDown() override { m_app.SetHandleToUSB(nullptr); }

    void Connect(const CSimulatedInstrument& instrument) {
        m_app.SetHandleToUSB(nullptr);
        m_port.reset();
        TResult<std::shared_ptr<CSerialPort>> port = CSerialPort::Open(instrument.Port());
        ASSERT_TRUE(port) << port.Error().text;
        m_port = *port;
        ASSERT_TRUE(m_port->SetRate(115200));
        m_app.SetHandleToUSB(m_port);
    }
    std::vector<uint32_t> Spectrum(int channels = 4096) {
        m_app.SetChNumber(channels, 0, channels);
        return m_app.GetBuffer().value_or(std::vector<uint32_t>());
    }

    CWyvUSBApp& m_app = *CWyvUSBApp::pWyvUSBApp;
    CSimulatedInstrument m_instrument{"--speed", "0.001"}; // time passes when a test skips it
    std::shared_ptr<CSerialPort> m_port;
};

TEST_F(CInstrumentTest, EveryCommandIsUnderstood) {
    EXPECT_EQ(m_app.GetID(), "SIMULATOR ADC 2");
    EXPECT_EQ(m_app.GetFirmwareVersion(), 4);
    EXPECT_TRUE(m_app.SET_VIDEO(0x0F, 0x19));
    EXPECT_TRUE(m_app.SET_IGNORE_IR_BLOCKING(true));
    EXPECT_TRUE(m_app.AFTER_CONNECT());
    EXPECT_TRUE(m_app.BEFORE_DISCONNECT());
    EXPECT_TRUE(m_app.SET_ULTIMATE_TEMPERATURES({55, -30, 50}));
    EXPECT_TRUE(m_app.SetTask(1));

    // Settings
    const std::string settings(101, '\xAA');
    EXPECT_TRUE(m_app.WriteSettingsSlot(3, settings));
    EXPECT_TRUE(m_app.SetActiveSettingsSlot(3));
    EXPECT_EQ(m_app.GetActiveSettingsSlot(), 3);
    EXPECT_EQ(m_app.ReadSettingsSlot(3), settings);
    EXPECT_TRUE(m_app.WriteSettings("\x55"));
    EXPECT_EQ(m_app.ReadSettings(), '\x55' + std::string(100, '\0'));
    EXPECT_FALSE(m_app.SetActiveSettingsSlot(4));
    EXPECT_TRUE(m_app.SetActiveSettingsSlot(0));

    // Mechanics: moved parts report later that they are in place.
    EXPECT_TRUE(m_app.SetFilter(1) && m_app.SetCollimator(2) && m_app.SetShutter(1) && m_app.SetChanger(4) &&
                m_app.SetSpinner(true, 50) && m_app.RaiseChangerDisk());
    EXPECT_EQ(m_app.GET_STATE()->status, 0x0120);
    EXPECT_EQ(m_app.GetChangerSpinnerStatus()->changer, 0);
    ASSERT_TRUE(m_instrument.Control("skip 1"));
    EXPECT_EQ(m_app.GET_STATE()->status, 0x0B24);
    EXPECT_EQ(m_app.GetChangerSpinnerStatus()->changer, 1);
    EXPECT_EQ(m_app.GetChangerSpinnerStatus()->spinner, 2);
    EXPECT_EQ(m_app.GetBackdoorByte(254), 5);
    EXPECT_TRUE(m_app.SET_COLLIMATOR_DATA(1, -123456));
    EXPECT_EQ(m_app.GET_COLLIMATOR_DATA(1), -123456);

    // Tube, times and own values
    m_app.SelectDAC(EDAC::T4);
    EXPECT_FALSE(m_app.SetVoltageCurrent(60, 10));
    EXPECT_TRUE(m_app.SetVoltageCurrent(30, 12.5));
    EXPECT_TRUE(m_app.DeviceStart());
    ASSERT_TRUE(m_instrument.Control("skip 10"));
    EXPECT_GE(m_app.GET_STATE()->realTime, 10);
    EXPECT_GE(m_app.GetTimers()->realTime, 2500u);
    EXPECT_LE(m_app.GetTimers()->liveTime, m_app.GetTimers()->realTime);
    EXPECT_EQ(m_app.ReadADC()->raw[7], 0xB5); // -35 degrees
    EXPECT_EQ(m_app.GetBaseLineLevel(), 120u * 256);
    EXPECT_EQ(m_app.GET_BATTERY()->level, 100);
    EXPECT_EQ(m_app.GET_FLOAT_TEMPERATURES()->values[3], -35);
    EXPECT_EQ(m_app.GET_TUBE_STATS()->counter2, 10u);
    const int count = m_app.GET_ADC_T4_VALUE_COUNT().value_or(0);
    ASSERT_GT(count, 1);
    const auto info = m_app.GET_ADC_T4_VALUE_INFO(1);
    EXPECT_EQ(info->unit, "\xB5"
                          "A");
    EXPECT_FLOAT_EQ(m_app.GET_ADC_T4_VALUES(count)->at(1) * info->scale + info->offset, 12.5f);
    EXPECT_EQ(m_app.GET_ADC_T4_VALUE_INFO(count - 1)->name, "Humidity beside the detector box");

    TSpraxCoreStabParams task;
    task.timeLimit = 5000;
    task.minimumRate = 10;
    task.lowerRate = 4500;
    task.targetRate = 5000;
    task.upperRate = 5500;
    task.voltage = 4000;
    task.current = 1000;
    task.lowestCurrent = 10;
    task.highestCurrent = 9990;
    EXPECT_TRUE(m_app.STABILIZE(task));
    EXPECT_EQ(m_app.GET_STABILIZATION_STATUS()->state, 1);
    ASSERT_TRUE(m_instrument.Control("skip 1"));
    EXPECT_EQ(m_app.GET_STABILIZATION_STATUS()->state, 11);
    EXPECT_NE(m_app.GET_STABILIZATION_STATUS()->current, 1000u);
    EXPECT_NEAR(m_app.GET_STATE()->countRate, 5000, 500);

    ASSERT_TRUE(m_instrument.Control("lid open"));
    EXPECT_EQ(m_app.GetLID(), ELidState::Open);
    EXPECT_EQ(m_app.GET_STATE()->status & 0x28, 0);
    EXPECT_FALSE(m_app.DeviceStart());
    EXPECT_TRUE(m_app.DeviceStop());
}

TEST_F(CInstrumentTest, OldAndHandheldInstrumentsAnswerInTheirWay) {
    const CSimulatedInstrument old({"--model", "old", "--refusals", "silent"});
    Connect(old);
    EXPECT_EQ(m_app.GetID(), "SIMULATOR ADC 1");
    EXPECT_FALSE(m_app.GET_STATE());
    EXPECT_EQ(m_app.ReadSettings()->size(), 40u);
    m_app.SelectDAC(EDAC::Original);
    EXPECT_TRUE(m_app.SetVoltageCurrent(40, 20));
    EXPECT_TRUE(m_app.DeviceStart());
    EXPECT_GT(m_app.ReadADC()->countRate, 0u);

    CSimulatedInstrument handheld({"--model", "handheld"});
    Connect(handheld);
    ASSERT_TRUE(handheld.Control("lid open"));
    EXPECT_EQ(m_app.GET_STATE()->status & 0x0420, 0x0420);
}

// Where each sample's spectrum is highest, through the default filter and without it.
TEST_F(CInstrumentTest, SpectraShowTheSample) {
    const struct {
        const char* sample;
        double voltage;
        uint8_t filter;
        double peak; // keV
    } cases[] = {{"steel", 40, 0, 6.40},   {"brass", 40, 0, 8.04}, {"gold", 40, 0, 9.71},
                 {"Mo 100", 40, 0, 17.45}, {"steel", 10, 1, 6.40}, {"Ti 100", 10, 1, 4.51}};
    ASSERT_TRUE(m_app.SetShutter(1));
    ASSERT_TRUE(m_app.DeviceStart());
    for (const auto& row : cases) {
        ASSERT_TRUE(m_instrument.Control("sample " + std::string(row.sample)));
        ASSERT_TRUE(m_app.SetFilter(row.filter) && m_app.SetVoltageCurrent(row.voltage, 20) && m_app.ClearBuffer());
        ASSERT_TRUE(m_instrument.Control("skip 10"));
        const std::vector<uint32_t> spectrum = Spectrum(2048);
        ASSERT_EQ(spectrum.size(), 2048u);
        const double peak = std::max_element(spectrum.begin(), spectrum.end()) - spectrum.begin();
        EXPECT_NEAR(peak * 0.0191819 - 0.0080765, row.peak, 0.05) << row.sample << " at " << row.voltage << " kV";
    }
}

TEST_F(CInstrumentTest, CountersThatWrapLoseNoCount) {
    ASSERT_TRUE(m_app.ClearBuffer());
    // Up to the limit in one step, then over it four times: read often enough, whatever comes in between counts.
    uint32_t expected = 0;
    for (const uint32_t step : {14'900'000u, 3'000'000u, 16'000'000u, 16'000'000u, 16'777'215u}) {
        ASSERT_TRUE(m_instrument.Control("raise " + std::to_string(step)));
        expected += step;
        EXPECT_EQ(Spectrum(), std::vector<uint32_t>(4096, expected));
    }
    EXPECT_EQ(Spectrum(1024), std::vector<uint32_t>(1024, 4 * expected));
    EXPECT_EQ(Spectrum(1000), std::vector<uint32_t>(1000, 4 * expected)); // the top 96 channels are left out

    const struct {
        int low, high, firstKept, lastKept;
    } cuts[] = {{10, 1000, 10, 999}, {-5, 5000, 0, 1023}, {2000, 5000, 1024, 1023}, {0, -1, 0, -1}};
    for (const auto& cut : cuts) {
        m_app.SetChNumber(1024, cut.low, cut.high);
        const auto spectrum = m_app.GetBuffer();
        ASSERT_TRUE(spectrum);
        for (int i = 0; i < 1024; ++i)
            ASSERT_EQ(spectrum->at(i), i >= cut.firstKept && i <= cut.lastKept ? 4 * expected : 0)
                << cut.low << " " << i;
    }

    // A new measurement starts from what the instrument says.
    ASSERT_TRUE(m_app.ClearBuffer() && m_instrument.Control("raise 5"));
    EXPECT_EQ(Spectrum(), std::vector<uint32_t>(4096, 5));
}

TEST_F(CInstrumentTest, DisturbedCommandsFailOrRecoverAndTheNextOneWorks) {
    const struct {
        const char* fault;
        int count;
        bool isAnswered;
    } cases[] = {{"sum", 3, true},     {"sum", 4, false},    {"status", 4, false},  {"echo", 4, false},
                 {"length", 4, false}, {"restart", 4, true}, {"silence", 4, false}, {"late", 1, true}};
    for (const auto& row : cases) {
        ASSERT_TRUE(m_instrument.Control("spoil " + std::string(row.fault) + " " + std::to_string(row.count)));
        EXPECT_EQ(m_app.GetFirmwareVersion().has_value(), row.isAnswered) << row.fault << row.count;
        EXPECT_EQ(m_app.GetID(), "SIMULATOR ADC 2") << "after " << row.fault << row.count;
    }
    ASSERT_TRUE(m_instrument.Control("spoil status 4 01"));
    m_app.SetChNumber(2048, 0, 2048);
    EXPECT_FALSE(m_app.GetBuffer());
    EXPECT_TRUE(m_app.GetBuffer());
}

TEST_F(CInstrumentTest, ThreadsGetTheirOwnAnswers) {
    for (int block = 100; block < 104; ++block)
        ASSERT_TRUE(m_app.WRITE_EEPROM_BLOCK(block, std::string(128, static_cast<char>(block))));
    std::vector<std::thread> threads;
    std::atomic<int> wrong = 0;
    for (int block = 100; block < 104; ++block) {
        threads.emplace_back([&, block] {
            for (int i = 0; i < 200; ++i)
                wrong += m_app.READ_EEPROM_BLOCK(block) != std::string(128, static_cast<char>(block));
        });
    }
    threads.emplace_back([&] {
        for (int i = 0; i < 3; ++i) {
            const auto lock = m_app.LockLine();
            m_app.SetChNumber(512, 0, 512);
            wrong += m_app.GetBuffer().value_or(std::vector<uint32_t>()).size() != 512;
        }
    });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(wrong, 0);
}

TEST_F(CInstrumentTest, MemoryKeepsWhatLiesAroundAWrite) {
    EXPECT_EQ(m_app.GetEepromSize(), 65536u);
    ASSERT_TRUE(m_app.WriteEeprom(1280, std::string(384, '.')));
    ASSERT_TRUE(m_app.WriteEeprom(1400, "across the border of two blocks"));
    EXPECT_EQ(m_app.ReadEeprom(1399, 33), ".across the border of two blocks.");
    EXPECT_EQ(m_app.ReadEeprom(1280, 384),
              std::string(120, '.') + "across the border of two blocks" + std::string(233, '.'));
    EXPECT_EQ(m_app.ReadEeprom(65535, 1)->size(), 1u);
    EXPECT_EQ(m_app.ReadEeprom(70000, 0), "");
    EXPECT_FALSE(m_app.ReadEeprom(65535, 2));
    EXPECT_FALSE(m_app.ReadEeprom(0xFFFFFFFF, 2));
    EXPECT_FALSE(m_app.WriteEeprom(65530, "too long"));
}

// Passes everything on until the instrument has been written to so many times.
class CBreakingPort final : public CInstrumentPort {
  public:
    CBreakingPort(std::shared_ptr<CInstrumentPort> port, int writes) : m_port(std::move(port)), m_writes(writes) {}

    void Purge() override { m_port->Purge(); }
    bool Write(std::string_view bytes) override {
        m_writes -= bytes[2] == 0x22;
        return m_writes >= 0 && m_port->Write(bytes);
    }
    size_t Read(std::span<char> bytes, std::chrono::milliseconds wait) override { return m_port->Read(bytes, wait); }
    void Pause(std::chrono::milliseconds) override {}

  private:
    std::shared_ptr<CInstrumentPort> m_port;
    int m_writes;
};

TEST_F(CInstrumentTest, ABrokenProfileWriteLeavesNoDamagedProfile) {
    const auto read = [&] { return m_app.ReadHardwareProfile(m_app.ReadHardwareProfileSize().value_or(0)); };
    const std::string before = *read();
    EXPECT_TRUE(before.starts_with("Sprax Profile3"));
    const std::string profile(300, 'p');

    bool isWritten = false;
    for (int writes = 0; !isWritten; ++writes) {
        ASSERT_LT(writes, 10);
        m_app.SetHandleToUSB(std::make_shared<CBreakingPort>(m_port, writes));
        isWritten = m_app.WriteHardwareProfile(profile);
        m_app.SetHandleToUSB(m_port);
        EXPECT_EQ(read(), isWritten ? profile : writes == 0 ? before : "") << writes;
    }
    EXPECT_FALSE(m_app.WriteHardwareProfile(std::string(65281, 'p')));
    EXPECT_EQ(read(), profile);
    ASSERT_TRUE(m_app.WriteEeprom(72, "other   "));
    EXPECT_EQ(m_app.ReadHardwareProfileSize(), 0u);
}

// Exclusive mode keeps everybody out but an administrator, who can ask for it.
static bool IsExclusive(const std::string& device) {
    const int file = open(device.c_str(), O_RDWR | O_NOCTTY);
    int isExclusive = file < 0 && errno == EBUSY;
    if (file >= 0) {
        ioctl(file, TIOCGEXCL, &isExclusive);
        close(file);
    }
    return isExclusive;
}

TEST_F(CInstrumentTest, ThePortIsHeldAloneAndComesBackAfterUnplugging) {
    EXPECT_EQ(CSerialPort::Open(m_instrument.Port()).Error().code, ERROR_IN_USE);
    EXPECT_TRUE(IsExclusive(m_instrument.Port())) << "after a refused attempt";
    ASSERT_TRUE(m_port->SetRate(921600));
    EXPECT_FALSE(m_app.GetID());
    EXPECT_FALSE(m_port->SetRate(9600));
    Connect(m_instrument);
    EXPECT_TRUE(m_app.GetID());

    ASSERT_TRUE(m_instrument.Control("unplug"));
    EXPECT_FALSE(m_app.GetID());
    ASSERT_TRUE(m_instrument.Control("plug"));
    Connect(m_instrument);
    EXPECT_TRUE(m_app.GetID());

    const CTemporaryFolder folder;
    std::ofstream(folder / "file") << "text";
    EXPECT_FALSE(CSerialPort::Open(folder / "file"));
    EXPECT_EQ(CSerialPort::Open(folder / "missing").Error().code, ERROR_FILE_MISSING);
}

TEST(SimulatedInstrument, ItsLinkReplacesNoFile) {
    const CTemporaryFolder folder;
    const std::string path = folder / "notes";
    std::ofstream(path) << "text";
    EXPECT_EQ(CSimulatedInstrument({"--link", path.c_str()}).Port(), "");
    EXPECT_TRUE(std::filesystem::is_regular_file(path));
}
