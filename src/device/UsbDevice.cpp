#include "device/UsbDevice.h"

#include "device/Ids.h"

#include <algorithm>

// The working instrument: state, tube, spectrum and settings. See also UsbConnection.cpp and UsbMechanics.cpp.

using namespace std::chrono_literals;
using std::chrono::milliseconds;

CInstrumentPort::TTime CUsbDevice::Now() const {
    const std::shared_ptr<CDevicePort> port = m_port.Get();
    return port ? port->Now() : std::chrono::steady_clock::now();
}

milliseconds CUsbDevice::Since(CInstrumentPort::TTime start) const {
    return std::chrono::duration_cast<milliseconds>(Now() - start);
}

void CUsbDevice::Pause(milliseconds time) {
    if (const std::shared_ptr<CDevicePort> port = m_port.Get(); port && time > 0ms)
        port->Pause(time);
}

bool CUsbDevice::Wait(milliseconds time, const std::stop_token& stop) {
    const std::shared_ptr<CDevicePort> port = m_port.Get();
    return port && port->Wait(std::max(time, 0ms), stop);
}

std::optional<TDeviceStatus> CUsbDevice::ReadStatus() {
    const TInstrumentTraits traits = Traits();
    const auto line = m_library.LockLine();
    return traits.hasStatusCommand ? ReadStatusWord(traits) : ReadOldStatus();
}

std::optional<TDeviceStatus> CUsbDevice::ReadStatusWord(const TInstrumentTraits& traits) {
    const std::optional<TSpraxCoreState> state = m_library.GET_STATE();
    if (!state)
        return std::nullopt;
    const auto bit = [&](EStatusBit mask, bool isReported = true) {
        return isReported ? std::optional((state->status & mask) != 0) : std::nullopt;
    };
    const TDeviceStatus status{
        .isClosed = *bit(STATUS_CLOSED) && bit(STATUS_LID_BIT, traits.hasLidBit) != true,
        .isLidClosed = bit(STATUS_CLOSED, traits.hasLid),
        .isInterlockClosed = bit(STATUS_CLOSED, !traits.hasLid),
        .isLidBitSet = bit(STATUS_LID_BIT, traits.hasLidBit),
        .areTemperaturesReady = bit(STATUS_TEMPERATURES_READY, !traits.ignoresTemperatures),
        .isHighVoltageOn = bit(STATUS_HIGH_VOLTAGE),
        .isFilterInPlace = bit(STATUS_FILTER_IN_PLACE),
        .isCollimatorInPlace = bit(STATUS_COLLIMATOR_IN_PLACE),
        .isShutterInPlace = bit(STATUS_SHUTTER_IN_PLACE, traits.hasShutter),
        .countRate = state->countRate,
        .secondCounter = state->secondCounter,
        .realTime = state->realTime,
        .liveTime = state->liveTime,
    };
    if (*status.isHighVoltageOn && !MayTubeBeOn()) // whoever has switched it on
        SetTubeOn();
    return status;
}

std::optional<TDeviceStatus> CUsbDevice::ReadOldStatus() {
    constexpr double TICKS_PER_SECOND = 250;
    const ELidState lid = m_library.GetLID();
    if (lid == ELidState::Unknown)
        return std::nullopt;
    TDeviceStatus& status = m_lastOldStatus;
    status.isClosed = status.isLidClosed = lid == ELidState::Closed;
    const std::optional<TAdcReading> counters = m_library.ReadADC();
    if (counters) {
        status.countRate = static_cast<int32_t>(counters->countRate);
        status.secondCounter = static_cast<int32_t>(counters->secondCounter);
    }
    const std::optional<TDeviceTimers> timers = m_library.GetTimers();
    if (timers) {
        status.realTime = timers->realTime / TICKS_PER_SECOND;
        status.liveTime = timers->liveTime / TICKS_PER_SECOND;
    }
    status.missedReadings = counters && timers ? 0 : status.missedReadings + 1;
    return status;
}

EDeviceError CUsbDevice::FaultOf(const std::optional<TDeviceStatus>& status) {
    return !status                                 ? EDeviceError::StatusUnreadable
           : status->isLidClosed == false          ? EDeviceError::LidOpen
           : status->isInterlockClosed == false    ? EDeviceError::InterlockOpen
           : status->areTemperaturesReady == false ? EDeviceError::TemperaturesNotReady
           : status->isLidBitSet == true           ? EDeviceError::LidBit
           : status->isClosed == false             ? EDeviceError::NotClosed
                                                   : EDeviceError::None;
}

EDeviceError CUsbDevice::CheckBattery() {
    constexpr uint8_t SUPPLY_FLAGS = 0b111;
    constexpr uint8_t ON_BATTERY_ALONE = 0b010;
    constexpr int WEAK_FROM = 2;
    constexpr int WEAK_TO = 10;
    const std::optional<TSpraxCoreBatteryState> battery = m_library.GET_BATTERY();
    const bool isWeak = battery && (battery->flags & SUPPLY_FLAGS) == ON_BATTERY_ALONE && battery->level >= WEAK_FROM &&
                        battery->level <= WEAK_TO;
    return isWeak ? EDeviceError::Battery : EDeviceError::None;
}

std::optional<TTestValues> CUsbDevice::ReadTestValues() {
    const auto line = m_library.LockLine();
    return m_testValues ? m_testValues->ReadValues(*this) : std::nullopt;
}

TSnapshotExtras CUsbDevice::ReadAuxiliaryValues() {
    const auto line = m_library.LockLine();
    return m_testValues ? m_testValues->ReadAuxiliary(*this).value_or(TSnapshotExtras()) : TSnapshotExtras();
}

std::optional<TTubeStatistics> CUsbDevice::ReadTubeStatistics() {
    const std::optional<TSpraxCoreTubeStats> stats = m_library.GET_TUBE_STATS();
    if (!stats)
        return std::nullopt;
    return TTubeStatistics{{stats->counter1, stats->counter2, stats->counter3},
                           {stats->value1 / 100.0, stats->value2 / 100.0}};
}

bool CUsbDevice::SetTubeVoltage(double voltage) {
    return SetTube(voltage, m_current);
}

bool CUsbDevice::SetTubeCurrent(double current) {
    return SetTube(m_voltage, current);
}

bool CUsbDevice::SetTube(double voltage, double current) {
    const bool isSet = Probe([&] { return m_library.SetVoltageCurrent(voltage, current); }, BUSY);
    if (isSet)
        StoreTubeSettings(voltage, current);
    return isSet;
}

void CUsbDevice::StoreTubeSettings(double voltage, double current) {
    m_voltage = voltage;
    m_current = current;
}

bool CUsbDevice::StartAcquisition(const std::stop_token& stop) {
    const auto line = m_library.LockLine();
    if (!m_isInitialized)
        return false;
    SetTubeOn(); // which may wait for the disk
    return !stop.stop_requested() && m_library.DeviceStart();
}

void CUsbDevice::SetTubeOn() {
    if (const std::shared_ptr<CDevicePort> port = m_port.Get())
        m_tubes.SetOn(Bridge(), GetProfile().serial, port->File());
}

bool CUsbDevice::SwitchOffHighVoltage(milliseconds patience) {
    constexpr auto PAUSE = 100ms;
    if (!m_port.Get())
        return false;
    ForcedCapacitorDischarge();
    const CInstrumentPort::TTime start = Now();
    for (;;) {
        auto line = m_library.LockLine();
        const bool isAccepted = m_library.DeviceStop();
        const std::optional<bool> isOn = IsTubeOn();
        // Nothing comes through a port whose cable was pulled, and the instrument may have another one already.
        const bool wasNeverOn = !MayTubeBeOn();
        const bool isLastTry = wasNeverOn || !IsAttached() || Since(start) >= patience;
        // A tube that is just starting may not show yet, so without the instrument's word this counts only in the end.
        if (isOn == false && (isAccepted || isLastTry)) {
            m_tubes.SetOff(Bridge());
            return true;
        }
        if (isLastTry) {
            m_tubes.SetUnconfirmed(Bridge());
            return isAccepted && wasNeverOn;
        }
        line.unlock();
        Pause(PAUSE);
    }
}

std::optional<bool> CUsbDevice::IsTubeOn() {
    std::optional<bool> isOn = ReadHighVoltageBit();
    const std::shared_ptr<CDevicePort> port = m_port.Get();
    if (!isOn && port)
        isOn = IsClockRunning(m_library, *port);
    if (isOn == true && !MayTubeBeOn()) // whoever has switched it on
        SetTubeOn();
    return isOn;
}

std::optional<bool> CUsbDevice::ReadHighVoltageBit() {
    const std::optional<TDeviceStatus> status = Traits().hasStatusCommand ? ReadStatus() : std::nullopt;
    return status ? status->isHighVoltageOn : std::nullopt;
}

std::optional<bool> IsClockRunning(CWyvUSBApp& library, CInstrumentPort& port) {
    constexpr auto SEVERAL_TICKS = 50ms;
    const std::optional<TDeviceTimers> earlier = library.GetTimers();
    if (!earlier)
        return std::nullopt;
    port.Pause(SEVERAL_TICKS);
    const std::optional<TDeviceTimers> later = library.GetTimers();
    return later ? std::optional(later->realTime != earlier->realTime) : std::nullopt;
}

void CUsbDevice::ForcedCapacitorDischarge() {
    constexpr auto SLICE = 500ms;
    constexpr auto MARGIN = 10ms;
    const TDischarge discharge = m_discharge.Get();
    if (discharge.fromVoltage <= 0 || discharge.fromVoltage > m_voltage || ReadHighVoltageBit() != true ||
        !m_library.SetVoltageCurrent(discharge.voltage, discharge.current))
        return;
    const CInstrumentPort::TTime start = Now();
    for (auto slices = (discharge.time - MARGIN) / SLICE; slices > 0; --slices) {
        Pause(SLICE);
        m_library.GET_STATE();
    }
    Pause(discharge.time - Since(start));
}

void CUsbDevice::MakeSafe() {
    if (MayTubeBeOn())
        SwitchOffHighVoltage();
    if (m_mayShutterBeOpen && m_library.SetShutter(false))
        m_mayShutterBeOpen = false;
    EndDriveTrials(EDriveTrials::TakeBack);
}

bool CUsbDevice::SetChannels(const TChannelSettings& channels) {
    if (channels.count < 1 || channels.count > MAX_CHANNELS || channels.highCut < channels.lowCut)
        return false;
    const auto line = m_library.LockLine();
    m_channels = channels;
    return ApplyChannels();
}

// In its mode of 2,048 channels the instrument fills only the lower half of its counters. A guess at the mode would
// double or halve every energy, so an instrument with slots must tell it.
bool CUsbDevice::ApplyChannels() {
    const auto line = m_library.LockLine();
    if (m_channels.count == 0)
        return true;
    const std::optional<uint8_t> slot = Traits().generation >= 2 ? m_library.GetActiveSettingsSlot() : std::nullopt;
    const std::optional<TDppSettingsBlock> block = slot ? ReadSettingsSlot(*slot) : std::nullopt;
    if (!block && SupportsSettingsSlots() && HasSettingsSlot(slot.value_or(0)))
        return false;
    const bool isHalf = block && DecodeDppSettings(*block)[EDppParameter::Channels] == DPP_CHANNELS_2048;
    m_library.SetChNumber(m_channels.count, m_channels.lowCut, m_channels.highCut,
                          isHalf ? EResolution::Half : EResolution::Full);
    return true;
}

std::optional<std::vector<uint32_t>> CUsbDevice::ReadBuffer(const std::stop_token& stop) {
    return m_library.GetBuffer(stop);
}

bool CUsbDevice::ClearBuffer() {
    const auto line = m_library.LockLine();
    m_lastOldStatus.realTime = 0;
    m_lastOldStatus.liveTime = 0;
    return m_library.ClearBuffer();
}

bool CUsbDevice::SupportsSettingsSlots() const {
    const TInstrumentTraits traits = Traits();
    return traits.generation >= 2 && traits.firmware >= 2;
}

bool CUsbDevice::HasSettingsSlot(int slot) const {
    return slot >= 0 && slot < Traits().settingsSlots;
}

std::optional<TDppSettingsBlock> CUsbDevice::ReadSettingsSlot(int slot) {
    if (!HasSettingsSlot(slot))
        return std::nullopt;
    const TInstrumentTraits traits = Traits();
    const std::optional<std::string> data =
        traits.generation >= 2 ? m_library.ReadSettingsSlot(slot) : m_library.ReadSettings();
    return data ? std::optional(TDppSettingsBlock{slot, traits.firmware, *data}) : std::nullopt;
}

// Other settings may have another channel mode.
bool CUsbDevice::WriteSettingsSlot(const TDppSettingsBlock& block) {
    return HasSettingsSlot(block.slot) &&
           (Traits().settingsSlots == 1 ? m_library.WriteSettings(block.data)
                                        : m_library.WriteSettingsSlot(block.slot, block.data)) &&
           ApplyChannels();
}

bool CUsbDevice::SelectSettingsSlot(int slot) {
    return HasSettingsSlot(slot) &&
           (Traits().settingsSlots == 1 || (m_library.SetActiveSettingsSlot(slot) && ApplyChannels()));
}
