#pragma once

#include "cmdlib/InstrumentLine.h"
#include "cmdlib/InstrumentRecords.h"
#include "cmdlib/SpectrumCounters.h"

#include <mutex>
#include <stop_token>
#include <vector>

// The instrument's commands: each operation is one request and one reply, repeated up to four times. False, or no
// value: no answer, a damaged one, or a refusal. Any thread may call; operations never overlap.
class CWyvUSBApp {
  public:
    static CWyvUSBApp* const pWyvUSBApp;

    // The open port of all later commands; null: none. Whoever opened it keeps a share to change its rate, and the
    // port closes when the last share goes.
    void SetHandleToUSB(std::shared_ptr<CInstrumentPort> port);

    // Keeps other threads off the line while a group of commands belongs together.
    [[nodiscard]] std::unique_lock<std::recursive_mutex> LockLine() { return std::unique_lock(m_lock); }

    // Identity
    std::optional<std::string> GetID();
    std::optional<uint8_t> GetFirmwareVersion();
    ELidState GetLID();

    // Acquisition. GetBuffer gives as many channels as SetChNumber said, 1 to 4096, with 0 below the low cut and from
    // the high cut on. ClearBuffer starts a measurement: counters are followed past their 24 bits from there.
    // A slow line takes a second for a spectrum: GetBuffer gives up between two chunks when a stop is requested.
    void SetChNumber(int channels, int lowCut, int highCut, EResolution resolution = EResolution::Full);
    std::optional<std::vector<uint32_t>> GetBuffer(const std::stop_token& stop = {});
    bool ClearBuffer();
    std::optional<TDeviceTimers> GetTimers();
    bool DeviceStart();
    bool DeviceStop();
    bool SetTask(int task);
    std::optional<TAdcReading> ReadADC();
    std::optional<uint32_t> GetBaseLineLevel();
    std::optional<uint8_t> GetBackdoorByte(uint8_t index);

    // Mechanics. Changer positions, filters and collimators count from 0.
    bool SetChanger(uint8_t position);
    bool SetFilter(uint8_t filter);
    bool RaiseChangerDisk();
    bool SetSpinner(bool on, uint8_t speed);
    std::optional<TSpraxChangerSpinnerStatus> GetChangerSpinnerStatus();
    bool SetCollimator(uint8_t position);
    bool SetShutter(uint8_t state);
    bool SET_COLLIMATOR_DATA(uint8_t index, int32_t value);
    std::optional<int32_t> GET_COLLIMATOR_DATA(uint8_t index);

    // Pulse-processor settings; at most 251 bytes, in a slot 250.
    std::optional<std::string> ReadSettings();
    bool WriteSettings(std::string_view settings);
    std::optional<std::string> ReadSettingsSlot(uint8_t slot);
    bool WriteSettingsSlot(uint8_t slot, std::string_view settings);
    bool SetActiveSettingsSlot(uint8_t slot);
    std::optional<uint8_t> GetActiveSettingsSlot();

    // High voltage, by the selected family: Original at first. What a command cannot hold is refused.
    void SelectDAC(EDAC family);
    bool SetVoltageCurrent(double kiloVolts, double microAmperes);
    bool SET_DAC_ORIGINAL(uint16_t voltage, uint16_t current);
    bool SET_DAC_T4(uint32_t voltage, uint32_t current);

    // State and temperatures
    std::optional<TSpraxCoreState> GET_STATE();
    std::optional<TSpraxCoreBatteryState> GET_BATTERY();
    bool SET_ULTIMATE_TEMPERATURES(const TSpraxCoreUltimateTemperatures& limits);
    std::optional<TSpraxCoreFloatTemperatures> GET_FLOAT_TEMPERATURES();
    std::optional<TSpraxCoreTubeStats> GET_TUBE_STATS();

    // Test values that the instrument describes itself; at most 62 can be read.
    std::optional<uint8_t> GET_ADC_T4_VALUE_COUNT();
    std::optional<TSpraxCoreAdcT4ValueInfo> GET_ADC_T4_VALUE_INFO(uint8_t index);
    std::optional<std::vector<int32_t>> GET_ADC_T4_VALUES(uint8_t count);

    // Count-rate stabilisation by the instrument
    bool STABILIZE(const TSpraxCoreStabParams& parameters);
    std::optional<TSpraxCoreStabResult> GET_STABILIZATION_STATUS();

    bool SET_IGNORE_IR_BLOCKING(bool ignore);
    bool SET_VIDEO(uint16_t mask, uint16_t flags); // mask bit k: take field k, two bits wide, of the flags
    bool AFTER_CONNECT();
    bool BEFORE_DISCONNECT();

    // The instrument's own memory, in bytes. A failed write leaves the blocks before the failure written.
    std::optional<uint32_t> GetEepromSize();
    std::optional<std::string> ReadEeprom(uint32_t address, uint32_t length);
    bool WriteEeprom(uint32_t address, std::string_view data);
    std::optional<uint16_t> GET_EEPROM_BLOCK_NUMBER();
    std::optional<std::string> READ_EEPROM_BLOCK(uint16_t block);
    bool WRITE_EEPROM_BLOCK(uint16_t block, std::string_view data); // 128 bytes

    // The packed hardware profile in that memory; size 0: none stored. A failed write leaves none or the old one.
    std::optional<uint32_t> ReadHardwareProfileSize();
    std::optional<std::string> ReadHardwareProfile(uint32_t length);
    bool WriteHardwareProfile(std::string_view profile);

  private:
    std::optional<TReply> Ask(const TCommand& command, std::string_view payload = {});
    bool Tell(const TCommand& command, std::string_view payload = {}) { return Ask(command, payload).has_value(); }
    template<class T>
    std::optional<T> AskFor(const TCommand& command, std::string_view payload = {}) {
        const std::optional<TReply> reply = Ask(command, payload);
        return reply ? std::optional(reply->Get<T>(4)) : std::nullopt;
    }
    bool ReadSpectrumChunk(uint8_t chunk);

    std::recursive_mutex m_lock;
    CInstrumentLine m_line;
    CSpectrumCounters m_counters;
    int m_channels = 0;
    int m_lowCut = 0;
    int m_highCut = 0;
    EResolution m_resolution = EResolution::Full;
    EDAC m_family = EDAC::Original;
};
