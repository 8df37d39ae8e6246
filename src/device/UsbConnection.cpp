#include "device/UsbDevice.h"

#include "common/Numbers.h"
#include "common/UserSettings.h"
#include "device/Ids.h"
#include "platform/Resources.h"
#include "profile/DefaultInstrument.h"
#include "profile/ProfileAccess.h"

#include <algorithm>

// How a CUsbDevice gets to know its instrument.

using std::chrono::milliseconds;

int ParseGeneration(std::string_view identification) {
    constexpr std::string_view MARK = "ADC";
    const std::string text = ToUpper(identification);
    const size_t mark = text.find(MARK);
    const size_t begin = mark == text.npos ? mark : text.find_first_not_of(' ', mark + MARK.size());
    return begin == text.npos ? 1 : ParseInt(text.substr(begin, text.find(' ', begin) - begin)).value_or(1);
}

CUsbDevice::CUsbDevice(CPortOpener& ports, TAttachedInstrument attached, CSettings settings, CTubeRecord& tubes)
    : m_ports(ports), m_settings(std::move(settings)), m_tubes(tubes), m_attached(std::move(attached)),
      m_isConnected(!m_attached.Get().port.empty()) {}

bool CUsbDevice::IsAttached() const {
    const std::shared_ptr<CDevicePort> port = m_port.Get();
    return port && port->IsAttached();
}

std::string CUsbDevice::GetDescription() const {
    if (!IsConnected() || !IsInitialized()) {
        const std::optional<TError> problem = IsConnected() ? m_portProblem.Get() : std::nullopt;
        return !problem                                ? LoadText(IDS_DEVICE_NOT_CONNECTED)
               : problem->code == ERROR_ACCESS_REFUSED ? LoadText(IDS_DEVICE_NO_ACCESS)
               : problem->code == ERROR_IN_USE         ? LoadText(IDS_DEVICE_IN_USE)
                                                       : SafeFormat(LoadText(IDS_DEVICE_NOT_OPENED), problem->text);
    }
    std::string digits = m_attached.Get().port.filename();
    std::erase_if(digits, [](char c) { return c < '0' || c > '9'; });
    return SafeFormat(LoadText(IDS_DEVICE_PORT), ParseInt(digits).value_or(0));
}

std::string CUsbDevice::PortProblem() const {
    const std::optional<TError> problem = m_portProblem.Get();
    if (!problem)
        return {};
    const int text = problem->code == ERROR_ACCESS_REFUSED ? IDS_DEVICE_PORT_REFUSED : IDS_DEVICE_PORT_FAILED;
    return SafeFormat(LoadText(text), m_attached.Get().port.string(), problem->text);
}

void CUsbDevice::ClosePort() {
    m_tubes.SetUnconfirmed(Bridge()); // unless it was switched off before
    m_isInitialized = false;
    m_library.SetHandleToUSB(nullptr);
    m_port.Set(nullptr);
}

void CUsbDevice::MoveTo(TAttachedInstrument attached) {
    ClosePort();
    m_attached.Set(std::move(attached));
    m_isConnected = true;
}

// A gentle setting until the program sends its own.
static double FirstSetting(double lowest, double highest) {
    constexpr double KILOVOLTS_OR_MICROAMPERES = 10;
    return std::max(lowest, highest > 0 ? std::min(KILOVOLTS_OR_MICROAMPERES, highest) : KILOVOLTS_OR_MICROAMPERES);
}

static void ApplyProfile(const THardwareProfile& profile, TInstrumentTraits& traits) {
    TDeviceTimings& timings = traits.timings;
    const auto take = []<class T>(T& kept, auto value) { kept = value != 0 ? T(value) : kept; };
    take(timings.countRateReady, profile.dsp.crReadyTime);
    take(timings.tubeColdReady, profile.tub.coldReadyTime);
    take(timings.tubeHotReady, profile.tub.hotReadyTime);
    take(timings.stableTime, profile.dsp.fwstabStableTime);
    take(timings.stableSpread, profile.dsp.fwstabStableSpread);
    timings.isFinalClear = profile.dsp.fwstabFinalClear == ETriState::Yes;

    take(traits.settingsSlots, profile.dsp.maxSlots);
    traits.hasLid = HasProfileLid(profile);
    traits.hasShutter = profile.shutter;
    traits.ignoresTemperatures = profile.ignoreTempOK;
}

bool CUsbDevice::Initialize() {
    const auto line = m_library.LockLine();
    if (m_isInitialized && m_library.GetID()) {
        m_isConnected = true;
        return true;
    }
    ClosePort();
    TInstrumentTraits traits;
    const bool isKnown = OpenDevicePort(traits) && ProbeCommands(traits);
    const std::optional<THardwareProfile> profile = isKnown ? ReadProfileFromDevice(traits) : std::nullopt;
    if (!profile) {
        ClosePort();
        return false;
    }
    LoadDischargeSettings();
    ApplyProfile(*profile, traits);
    m_profile.Set(*profile);
    m_traits.Set(traits);
    SetWorkingTemperatures(*profile);
    m_testValues = CreateTestValuesLayer(*this, *profile);
    StoreTubeSettings(FirstSetting(profile->tub.minU, profile->tub.maxU),
                      FirstSetting(profile->tub.minI, profile->tub.maxI));
    m_lastOldStatus = {};
    m_isInitialized = true;

    // A program that has died may have left anything. Only now is it known how this instrument tells what is on.
    if (IsTubeOn() != false)
        SetTubeOn();
    m_mayShutterBeOpen = traits.hasShutter;
    MakeSafe();
    return true;
}

bool CUsbDevice::OpenDevicePort(TInstrumentTraits& traits) {
    if (!IsConnected())
        return false;
    const TResult<std::shared_ptr<CDevicePort>> port = m_ports.Open(m_attached.Get().port);
    m_portProblem.Set(port ? std::nullopt : std::optional(port.Error()));
    if (!port)
        return false;
    m_port.Set(*port);
    for (const int rate : CDevicePort::RATES) {
        if (!(*port)->SetRate(rate))
            continue;
        // Anew for each rate: the library must not wait for replies to what was sent at the wrong one.
        m_library.SetHandleToUSB(*port);
        if (const std::optional<std::string> identification = Probe([this] { return m_library.GetID(); })) {
            traits.identification = *identification;
            traits.generation = ParseGeneration(*identification);
            traits.baudRate = rate;
            return true;
        }
    }
    return false;
}

bool CUsbDevice::ProbeCommands(TInstrumentTraits& traits) {
    constexpr uint16_t VIDEO_MASK = 0x000F;
    constexpr uint16_t VIDEO_FLAGS = 0x0019;
    const auto identifies = [&](std::string_view text) {
        return traits.identification.find(text) != std::string::npos;
    };

    // Before anything that can fail: a program that was killed leaves the tube on.
    m_library.DeviceStop();
    if (traits.generation >= 2) {
        const std::optional<uint8_t> firmware = m_library.GetFirmwareVersion();
        if (!firmware)
            return false;
        traits.firmware = *firmware;
    }
    m_library.SetSpinner(false, 0);
    traits.hasLidBit = identifies("ADC 2 TX 3");
    if (traits.hasLidBit)
        m_library.SET_VIDEO(VIDEO_MASK, VIDEO_FLAGS);
    if (traits.generation >= 2)
        m_library.SetActiveSettingsSlot(0);

    traits.hasStatusCommand = Get(m_settings, USE_STATE_COMMAND) && Probe([this] { return m_library.GET_STATE(); });
    traits.hasT4Commands = Probe([this] { return m_library.GET_ADC_T4_VALUE_COUNT(); }).has_value();
    m_library.SelectDAC(traits.hasT4Commands ? EDAC::T4 : EDAC::Original);
    traits.canStabilize = identifies("ADC 2") && Probe([this] { return m_library.GET_STABILIZATION_STATUS(); });
    if (Get(m_settings, IGNORE_IR_BLOCKING))
        m_library.SET_IGNORE_IR_BLOCKING(true);
    return true;
}

void CUsbDevice::LoadDischargeSettings() {
    const TDischarge discharge{Get(m_settings, DISCHARGE_FROM_VOLTAGE) / 100.0,
                               Get(m_settings, DISCHARGE_VOLTAGE) / 100.0, Get(m_settings, DISCHARGE_CURRENT) / 100.0,
                               milliseconds(Get(m_settings, DISCHARGE_TIME))};
    const bool isComplete = discharge.voltage != 0 && discharge.current != 0 && discharge.time.count() != 0;
    m_discharge.Set(isComplete ? discharge : TDischarge());
}

// Empty when the instrument holds no profile.
std::optional<std::string> CUsbDevice::ReadPackedProfile() {
    const std::optional<uint32_t> size = m_library.ReadHardwareProfileSize();
    return !size ? std::nullopt : *size == 0 ? std::optional(std::string()) : m_library.ReadHardwareProfile(*size);
}

// The default profile stands in for one that is missing or cannot be read; none when the instrument has gone silent.
std::optional<THardwareProfile> CUsbDevice::ReadProfileFromDevice(TInstrumentTraits& traits) {
    const std::optional<std::string> packed = ReadPackedProfile();
    if (!packed && !m_library.GetID())
        return std::nullopt;
    const std::optional<THardwareProfile> profile = packed ? UnpackHardwareProfile(*packed) : std::nullopt;
    if (profile && IsProfileLoaded(*profile))
        return profile;
    // An instrument that does not know the memory commands has no profile either.
    traits.isProfileDamaged = packed ? !packed->empty() : m_library.GetEepromSize().has_value();
    return LoadDefaultProfile();
}

bool CUsbDevice::WriteProfileToDevice(const THardwareProfile& profile) {
    const std::string packed = PackHardwareProfile(profile);
    const auto line = m_library.LockLine();
    return m_library.WriteHardwareProfile(packed) && ReadPackedProfile() == packed;
}

// Older instruments have no such limits and refuse them.
void CUsbDevice::SetWorkingTemperatures(const THardwareProfile& profile) {
    if (profile.tub.caseTemp != 0 && profile.det.crystTemp != 0 && profile.det.caseTemp != 0)
        m_library.SET_ULTIMATE_TEMPERATURES({RoundToNearestInt(profile.tub.caseTemp),
                                             RoundToNearestInt(profile.det.crystTemp),
                                             RoundToNearestInt(profile.det.caseTemp)});
}
