#pragma once

#include "cmdlib/WyvUSB.h"
#include "cmdlib/port/DevicePort.h"
#include "device/DeviceErrors.h"
#include "device/DeviceRecords.h"
#include "device/DppSettings.h"
#include "device/LockedValue.h"
#include "device/TestValues.h"
#include "device/TubeRecord.h"
#include "platform/Settings.h"
#include "profile/HardwareProfile.h"

#include <atomic>

// What an instrument turned out to be when it was initialised.
struct TInstrumentTraits {
    std::string identification;
    int baudRate = 0;
    int generation = 1; // of the pulse processor
    int firmware = 0;
    int settingsSlots = 1;
    bool hasStatusCommand = false;
    bool hasT4Commands = false;
    bool hasLidBit = false;
    bool canStabilize = false;
    bool hasLid = true;
    bool hasShutter = false;
    bool ignoresTemperatures = false;
    bool isProfileDamaged = false; // it holds one that cannot be read, and works with the default profile
    TDeviceTimings timings;
};

// The number behind "ADC" in an instrument's identification; 1 without one.
int ParseGeneration(std::string_view identification);

// The instrument measures time only while it counts, and it counts only with the tube on. None: it does not tell.
std::optional<bool> IsClockRunning(CWyvUSBApp& library, CInstrumentPort& port);

// The spectrometer on its serial port. Operations work on the calling thread and take as long as the instrument does,
// so windows go through CThreadDevice. Any thread may call. False or no value: the instrument refused or is silent.
// A wait that its stop token ends is no error. Without an open port there is nothing to wait for.
class CUsbDevice {
  public:
    static constexpr int MAX_CHANNELS = CSpectrumCounters::CHANNELS;

    // Does not open the port; none means that no instrument was found. The settings are the program's.
    CUsbDevice(CPortOpener& ports, TAttachedInstrument attached, CSettings settings, CTubeRecord& tubes);

    // Opens the port, finds its rate, stops the tube and learns what the instrument is. Nothing changes for one that
    // is initialised and answers. After a failure the port is closed.
    bool Initialize();
    void ClosePort();
    // The instrument is at this port now, which the next initialisation opens.
    void MoveTo(TAttachedInstrument attached);
    // The instrument is lost: the port is not opened again. It stays open for further tries to switch the tube off.
    void MarkDisconnected() { m_isConnected = false; }

    // These ask nothing of the instrument and answer at once.
    bool IsConnected() const { return m_isConnected; } // it has a port and was not lost
    bool IsInitialized() const { return m_isInitialized; }
    // Whether the open port still leads anywhere.
    bool IsAttached() const;
    // Its port, or that it is not connected and why. A port alone is no instrument: that may be switched off.
    std::string GetDescription() const;
    std::string PortProblem() const; // why the port did not open; else empty
    TInstrumentTraits Traits() const { return m_traits.Get(); }
    THardwareProfile GetProfile() const { return m_profile.Get(); } // not loaded before the first Initialize
    std::string Bridge() const { return m_attached.Get().bridge; }
    bool SupportsSettingsSlots() const;

    // Asks twice, a moment apart: how a connection finds out whether the instrument knows a command.
    template<class TAsk>
    auto Probe(TAsk ask, std::chrono::milliseconds pause = std::chrono::milliseconds(10)) {
        auto answer = ask();
        if (!answer) {
            Pause(pause);
            answer = ask();
        }
        return answer;
    }

    // For commands that have no operation here. Never start the tube or open the shutter through it: the device must
    // know of both to undo them on every way out.
    CWyvUSBApp& Library() { return m_library; }

    // The port's clock. See CDevicePort for the waits.
    CInstrumentPort::TTime Now() const;
    std::chrono::milliseconds Since(CInstrumentPort::TTime start) const;
    void Pause(std::chrono::milliseconds time);
    bool Wait(std::chrono::milliseconds time, const std::stop_token& stop);

    // State
    std::optional<TDeviceStatus> ReadStatus();
    EDeviceError CheckFaults() { return FaultOf(ReadStatus()); }
    static EDeviceError FaultOf(const std::optional<TDeviceStatus>& status);
    EDeviceError CheckBattery();
    std::optional<TTestValues> ReadTestValues();
    TSnapshotExtras ReadAuxiliaryValues();
    std::optional<TTubeStatistics> ReadTubeStatistics();

    // The tube, in kV and µA. The instrument takes both at once, so the device keeps them.
    bool SetTubeVoltage(double voltage);
    bool SetTubeCurrent(double current);
    bool SetTube(double voltage, double current);
    void StoreTubeSettings(double voltage, double current); // without sending them
    double TubeVoltage() const { return m_voltage; }
    double TubeCurrent() const { return m_current; }

    // Switches the tube on and starts counting, unless a stop is requested before. Even after a failure the tube may be
    // on.
    bool StartAcquisition(const std::stop_token& stop = {});
    // Ends both, trying for so long. True only when the instrument confirms it: a reply to the command is not
    // enough for a tube that may be on, its status or its clock must tell the same.
    bool SwitchOffHighVoltage(std::chrono::milliseconds patience = std::chrono::seconds(2));
    // What the record knows of this instrument.
    bool MayTubeBeOn() const { return m_tubes.MayBeOn(Bridge()); }
    bool IsTubeInDoubt() const { return m_tubes.Doubts().contains(Bridge()); }
    // Before a start, while there is time.
    void PrepareExposure() { m_tubes.Prepare(Bridge(), GetProfile().serial); }
    // Switches off and closes the shutter, unless that is known to be so, and takes back what was tried with the
    // collimator drive.
    void MakeSafe();
    // The instrument has not confirmed that it is closed.
    bool MayShutterBeOpen() const { return m_mayShutterBeOpen; }

    // The spectrum. The cuts count in its own channels, of which there are 1 to MAX_CHANNELS.
    bool SetChannels(const TChannelSettings& channels);
    std::optional<std::vector<uint32_t>> ReadBuffer(const std::stop_token& stop = {});
    bool ClearBuffer(); // and the times

    // Mechanics; positions count from 0. All but the first two return when the parts are in place.
    bool SetTask(EDeviceTask task);
    EDeviceError RaiseChangerDisk();
    EDeviceError SetFilterCollimator(int filter, int collimator, const std::stop_token& stop);
    EDeviceError SetShutter(bool isOpen, const std::stop_token& stop);
    EDeviceError SetChanger(int position, bool waitsForSpinner, const std::stop_token& stop);
    EDeviceError SetSpinner(bool isOn, int speed, const std::stop_token& stop);

    // Sends filter and collimator on their way, as the profile's collimator system asks, without waiting for them.
    struct TMoves {
        EDeviceError error = EDeviceError::None;
        bool hasFilterMoved = false;
        bool hasCollimatorMoved = false;
    };
    TMoves SetFilterAndCollimator(int filter, int collimator);

    // The instrument keeps a position of its drive for each collimator. One that is tried lasts until the trials end,
    // with MakeSafe at the latest. After the death of the program the next connection to the instrument ends them.
    std::optional<int> ReadDrivePosition(int collimator);
    bool TryDrivePosition(int collimator, int position);
    bool EndDriveTrials(EDriveTrials end);

    // Pulse-processor settings; a slot that the instrument lacks fails.
    bool HasSettingsSlot(int slot) const;
    std::optional<TDppSettingsBlock> ReadSettingsSlot(int slot);
    bool WriteSettingsSlot(const TDppSettingsBlock& block);
    bool SelectSettingsSlot(int slot);

    // True when the instrument's memory, read back, holds the profile. It takes effect at the next initialisation.
    bool WriteProfileToDevice(const THardwareProfile& profile);

  private:
    // Commands that the instrument refuses because it is busy are sent once more after this pause.
    static constexpr std::chrono::milliseconds BUSY{100};

    // Some tubes want a lower voltage for a while before they are switched off.
    struct TDischarge {
        double fromVoltage = 0; // kV; 0: never
        double voltage = 0;
        double current = 0;
        std::chrono::milliseconds time{0};
    };

    bool OpenDevicePort(TInstrumentTraits& traits);
    bool ProbeCommands(TInstrumentTraits& traits);
    void LoadDischargeSettings();
    std::optional<std::string> ReadPackedProfile();
    std::optional<THardwareProfile> ReadProfileFromDevice(TInstrumentTraits& traits);
    void SetWorkingTemperatures(const THardwareProfile& profile);

    std::optional<TDeviceStatus> ReadStatusWord(const TInstrumentTraits& traits);
    std::optional<TDeviceStatus> ReadOldStatus();
    void SetTubeOn();
    void ForcedCapacitorDischarge();
    std::optional<bool> IsTubeOn(); // none: it cannot be found out
    std::optional<bool> ReadHighVoltageBit();
    bool ApplyChannels();

    CSettings FormerDrives() const;
    bool SendDrivePosition(int collimator, int position);

    using TChangerTest = std::optional<EDeviceError> (*)(const TSpraxChangerSpinnerStatus& status);
    EDeviceError WaitForStatusFlag(std::optional<bool> TDeviceStatus::*flag, std::chrono::milliseconds limit,
                                   EDeviceError late, const std::stop_token& stop);
    EDeviceError WaitForChangerStatus(TChangerTest test, std::chrono::milliseconds limit, EDeviceError late,
                                      const std::stop_token& stop);

    CPortOpener& m_ports;
    const CSettings m_settings;
    CTubeRecord& m_tubes;
    CWyvUSBApp m_library;

    CLockedValue<TAttachedInstrument> m_attached;
    CLockedValue<std::shared_ptr<CDevicePort>> m_port;
    CLockedValue<std::optional<TError>> m_portProblem;
    CLockedValue<TInstrumentTraits> m_traits;
    CLockedValue<THardwareProfile> m_profile;
    CLockedValue<TDischarge> m_discharge;
    std::atomic<bool> m_isConnected;
    std::atomic<bool> m_isInitialized = false;
    std::atomic<bool> m_mayShutterBeOpen = false;
    std::atomic<double> m_voltage = 0;
    std::atomic<double> m_current = 0;

    // Guarded by the lock of the library's line.
    TChannelSettings m_channels;
    TDeviceStatus m_lastOldStatus;
    std::unique_ptr<CSpraxTestValuesLayerBase> m_testValues;
};
