#include "cmdlib/WyvUSB.h"

#include "cmdlib/Commands.h"

#include <cmath>
#include <cstdlib>
#include <limits>

static CWyvUSBApp theApp;
CWyvUSBApp* const CWyvUSBApp::pWyvUSBApp = &theApp;

static std::string TextOf(std::string bytes) {
    return bytes.substr(0, bytes.find('\0'));
}

void CWyvUSBApp::SetHandleToUSB(std::shared_ptr<CInstrumentPort> port) {
    const auto lock = LockLine();
    m_line.SetPort(std::move(port));
}

std::optional<TReply> CWyvUSBApp::Ask(const TCommand& command, std::string_view payload) {
    const auto lock = LockLine();
    return m_line.Transfer(command, payload);
}

std::optional<std::string> CWyvUSBApp::GetID() {
    const std::optional<TReply> reply = Ask(CMD_ID);
    return reply ? std::optional(TextOf(reply->Bytes(4, 24))) : std::nullopt;
}

std::optional<uint8_t> CWyvUSBApp::GetFirmwareVersion() {
    return AskFor<uint8_t>(CMD_FIRMWARE);
}

ELidState CWyvUSBApp::GetLID() {
    const std::optional<uint8_t> lid = AskFor<uint8_t>(CMD_LID);
    return lid == 0 ? ELidState::Open : lid == 1 ? ELidState::Closed : ELidState::Unknown;
}

void CWyvUSBApp::SetChNumber(int channels, int lowCut, int highCut, EResolution resolution) {
    const auto lock = LockLine();
    m_channels = channels;
    m_lowCut = lowCut;
    m_highCut = highCut;
    m_resolution = resolution;
}

std::optional<std::vector<uint32_t>> CWyvUSBApp::GetBuffer(const std::stop_token& stop) {
    const auto lock = LockLine();
    if (m_channels < 1 || m_channels > CSpectrumCounters::CHANNELS)
        return std::nullopt;
    constexpr int CHUNKS = CSpectrumCounters::CHANNELS / CSpectrumCounters::CHUNK;
    for (int chunk = 0; chunk < CHUNKS; ++chunk) {
        if (stop.stop_requested() || !ReadSpectrumChunk(chunk))
            return std::nullopt;
        // The protocol asks for the state of the lid half-way through a spectrum. The answer is not needed here.
        if (chunk == CHUNKS / 2 - 1)
            GetLID();
    }
    return m_counters.Rebin(m_channels, m_lowCut, m_highCut, m_resolution);
}

bool CWyvUSBApp::ReadSpectrumChunk(uint8_t chunk) {
    const std::optional<TReply> reply = Ask(CMD_READ_CHUNK, Pack(chunk));
    if (!reply || reply->Byte(4) != chunk)
        return false;
    CSpectrumCounters::TChunk counters;
    for (size_t i = 0; i < counters.size(); ++i)
        counters[i] = reply->Count24(5 + 3 * i);
    m_counters.Take(chunk, counters);
    return true;
}

bool CWyvUSBApp::ClearBuffer() {
    const auto lock = LockLine();
    m_counters.Clear();
    return Tell(CMD_CLEAR_BUFFER);
}

std::optional<TDeviceTimers> CWyvUSBApp::GetTimers() {
    const std::optional<TReply> reply = Ask(CMD_TIMERS);
    return reply ? std::optional(TDeviceTimers{reply->Count24(7), reply->Count24(10)}) : std::nullopt;
}

bool CWyvUSBApp::DeviceStart() {
    return Tell(CMD_START);
}

bool CWyvUSBApp::DeviceStop() {
    return Tell(CMD_STOP);
}

bool CWyvUSBApp::SetTask(int task) {
    return Tell(CMD_SET_TASK, Pack(static_cast<uint8_t>(task)));
}

std::optional<TAdcReading> CWyvUSBApp::ReadADC() {
    const std::optional<TReply> reply = Ask(CMD_READ_ADC);
    if (!reply)
        return std::nullopt;
    return TAdcReading{reply->Get<std::array<uint8_t, 8>>(4), reply->Count24(12), reply->Count24(15)};
}

std::optional<uint32_t> CWyvUSBApp::GetBaseLineLevel() {
    const std::optional<TReply> reply = Ask(CMD_BASE_LINE);
    return reply ? std::optional(reply->Count24(34)) : std::nullopt;
}

std::optional<uint8_t> CWyvUSBApp::GetBackdoorByte(uint8_t index) {
    return AskFor<uint8_t>(CMD_POSITION, Pack(index));
}

bool CWyvUSBApp::SetChanger(uint8_t position) {
    return Tell(CMD_POSITION, Pack(static_cast<uint8_t>(position + 1)));
}

bool CWyvUSBApp::SetFilter(uint8_t filter) {
    return Tell(CMD_POSITION, Pack(static_cast<uint8_t>(filter - 127)));
}

bool CWyvUSBApp::RaiseChangerDisk() {
    return Tell(CMD_POSITION, Pack(uint8_t{253}));
}

// The instrument's flag means "off".
bool CWyvUSBApp::SetSpinner(bool on, uint8_t speed) {
    return Tell(CMD_SET_SPINNER, Pack(!on, speed));
}

std::optional<TSpraxChangerSpinnerStatus> CWyvUSBApp::GetChangerSpinnerStatus() {
    const std::optional<TReply> reply = Ask(CMD_CHANGER_SPINNER);
    return reply ? std::optional(TSpraxChangerSpinnerStatus{reply->Byte(6), reply->Byte(5), reply->Byte(4)})
                 : std::nullopt;
}

bool CWyvUSBApp::SetCollimator(uint8_t position) {
    return Tell(CMD_SET_COLLIMATOR, Pack(position));
}

bool CWyvUSBApp::SetShutter(uint8_t state) {
    return Tell(CMD_SET_SHUTTER, Pack(std::array<uint8_t, 9>{0, state}));
}

bool CWyvUSBApp::SET_COLLIMATOR_DATA(uint8_t index, int32_t value) {
    return Tell(CMD_SET_COLLIMATOR_DATA, Pack(index, value));
}

std::optional<int32_t> CWyvUSBApp::GET_COLLIMATOR_DATA(uint8_t index) {
    return AskFor<int32_t>(CMD_GET_COLLIMATOR_DATA, Pack(index));
}

std::optional<std::string> CWyvUSBApp::ReadSettings() {
    const std::optional<TReply> reply = Ask(CMD_READ_SETTINGS);
    return reply ? std::optional(reply->Bytes(4, reply->length - 5)) : std::nullopt;
}

bool CWyvUSBApp::WriteSettings(std::string_view settings) {
    return settings.size() <= MAX_SETTINGS && Tell(CMD_WRITE_SETTINGS, settings);
}

std::optional<std::string> CWyvUSBApp::ReadSettingsSlot(uint8_t slot) {
    const std::optional<TReply> reply = Ask(CMD_READ_SLOT, Pack(slot));
    return reply ? std::optional(reply->Bytes(5, reply->length - 6)) : std::nullopt;
}

bool CWyvUSBApp::WriteSettingsSlot(uint8_t slot, std::string_view settings) {
    return settings.size() < MAX_SETTINGS && Tell(CMD_WRITE_SLOT, Pack(slot).append(settings));
}

bool CWyvUSBApp::SetActiveSettingsSlot(uint8_t slot) {
    return Tell(CMD_SET_ACTIVE_SLOT, Pack(slot));
}

std::optional<uint8_t> CWyvUSBApp::GetActiveSettingsSlot() {
    return AskFor<uint8_t>(CMD_GET_ACTIVE_SLOT);
}

void CWyvUSBApp::SelectDAC(EDAC family) {
    const auto lock = LockLine();
    m_family = family;
}

// Converts a value to hundredths for a field of a command. Gives none when it does not fit the field.
template<class T>
static std::optional<T> Hundredths(double value, double rounding) {
    const double hundredths = value * 100 + rounding;
    if (!(hundredths >= 0 && hundredths < std::numeric_limits<T>::max()))
        return std::nullopt;
    return static_cast<T>(hundredths);
}

bool CWyvUSBApp::SetVoltageCurrent(double kiloVolts, double microAmperes) {
    const auto lock = LockLine();
    if (m_family == EDAC::T4) {
        const auto voltage = Hundredths<uint32_t>(kiloVolts, 0.5);
        const auto current = Hundredths<uint32_t>(microAmperes, 0.5);
        return voltage && current && SET_DAC_T4(*voltage, *current);
    }
    const auto voltage = Hundredths<uint16_t>(kiloVolts, 0);
    const auto current = Hundredths<uint16_t>(microAmperes, 0);
    return voltage && current && SET_DAC_ORIGINAL(*voltage, *current);
}

bool CWyvUSBApp::SET_DAC_ORIGINAL(uint16_t voltage, uint16_t current) {
    return Tell(CMD_SET_DAC_ORIGINAL, Pack(voltage, current));
}

bool CWyvUSBApp::SET_DAC_T4(uint32_t voltage, uint32_t current) {
    return Tell(CMD_SET_DAC_T4, Pack(voltage, current));
}

std::optional<TSpraxCoreState> CWyvUSBApp::GET_STATE() {
    const std::optional<TReply> reply = Ask(CMD_STATE);
    if (!reply)
        return std::nullopt;
    return TSpraxCoreState{reply->Get<uint16_t>(4),         reply->Byte(7),          reply->Get<int32_t>(8) * 0.001,
                           reply->Get<int32_t>(12) * 0.001, reply->Get<int32_t>(16), reply->Get<int32_t>(20)};
}

std::optional<TSpraxCoreBatteryState> CWyvUSBApp::GET_BATTERY() {
    const std::optional<TReply> reply = Ask(CMD_BATTERY);
    if (!reply)
        return std::nullopt;
    return TSpraxCoreBatteryState{reply->Byte(4), reply->Byte(6), {reply->Get<uint16_t>(8), reply->Get<uint16_t>(10)}};
}

// A sign bit, three bits of tens and the units: 80 degrees and more do not fit.
static std::optional<uint8_t> SignedBcd(int32_t value) {
    if (value <= -80 || value >= 80)
        return std::nullopt;
    const int32_t magnitude = std::abs(value);
    return static_cast<uint8_t>((value < 0 ? 0x80 : 0) | magnitude / 10 << 4 | magnitude % 10);
}

bool CWyvUSBApp::SET_ULTIMATE_TEMPERATURES(const TSpraxCoreUltimateTemperatures& limits) {
    const auto crystal = SignedBcd(limits.detectorCrystal);
    const auto detector = SignedBcd(limits.detectorCase);
    const auto tube = SignedBcd(limits.tubeCase);
    return crystal && detector && tube && Tell(CMD_SET_TEMPERATURE_LIMITS, Pack(*crystal, *detector, *tube));
}

std::optional<TSpraxCoreFloatTemperatures> CWyvUSBApp::GET_FLOAT_TEMPERATURES() {
    return AskFor<TSpraxCoreFloatTemperatures>(CMD_TEMPERATURES);
}

std::optional<TSpraxCoreTubeStats> CWyvUSBApp::GET_TUBE_STATS() {
    return AskFor<TSpraxCoreTubeStats>(CMD_TUBE_STATS);
}

std::optional<uint8_t> CWyvUSBApp::GET_ADC_T4_VALUE_COUNT() {
    return AskFor<uint8_t>(CMD_T4_COUNT);
}

std::optional<TSpraxCoreAdcT4ValueInfo> CWyvUSBApp::GET_ADC_T4_VALUE_INFO(uint8_t index) {
    const std::optional<TReply> reply = Ask(CMD_T4_INFO, Pack(index));
    if (!reply)
        return std::nullopt;
    return TSpraxCoreAdcT4ValueInfo{
        TextOf(reply->Bytes(4, 32)),  reply->Get<float>(36), reply->Get<float>(40), reply->Get<int32_t>(44),
        TextOf(reply->Bytes(48, 14)), reply->Byte(62) != 0,  reply->Byte(63)};
}

std::optional<std::vector<int32_t>> CWyvUSBApp::GET_ADC_T4_VALUES(uint8_t count) {
    const size_t replyLength = 5 + count * sizeof(int32_t);
    if (replyLength > std::numeric_limits<uint8_t>::max())
        return std::nullopt;
    const std::optional<TReply> reply = Ask({CMD_T4_VALUES.code, static_cast<uint8_t>(replyLength)});
    if (!reply)
        return std::nullopt;
    std::vector<int32_t> values(count);
    for (size_t i = 0; i < count; ++i)
        values[i] = reply->Get<int32_t>(4 + i * sizeof(int32_t));
    return values;
}

bool CWyvUSBApp::STABILIZE(const TSpraxCoreStabParams& parameters) {
    return Tell(CMD_STABILIZE, Pack(parameters));
}

std::optional<TSpraxCoreStabResult> CWyvUSBApp::GET_STABILIZATION_STATUS() {
    const std::optional<TReply> reply = Ask(CMD_STABILIZATION_STATUS);
    return reply ? std::optional(TSpraxCoreStabResult{reply->Byte(4), reply->Byte(6), reply->Get<uint32_t>(8)})
                 : std::nullopt;
}

// The instrument's flag means "heed it".
bool CWyvUSBApp::SET_IGNORE_IR_BLOCKING(bool ignore) {
    return Tell(CMD_SET_IR_BLOCKING, Pack(!ignore));
}

bool CWyvUSBApp::SET_VIDEO(uint16_t mask, uint16_t flags) {
    return Tell(CMD_SET_VIDEO, Pack(mask, flags));
}

bool CWyvUSBApp::AFTER_CONNECT() {
    return Tell(CMD_AFTER_CONNECT);
}

bool CWyvUSBApp::BEFORE_DISCONNECT() {
    return Tell(CMD_BEFORE_DISCONNECT);
}
