#include "device/DeviceManager.h"

#include "common/Paths.h"
#include "common/TextLists.h"
#include "device/Ids.h"
#include "device/InstrumentSettings.h"
#include "platform/Resources.h"
#include "profile/DefaultInstrument.h"
#include "services/Changes.h"
#include "services/Notices.h"
#include "services/ProgramWorkplace.h"

#include <system_error>
#include <utility>

constexpr std::string_view DEFAULT_NAME = "Default";
constexpr std::string_view LAST_DEVICE = "Last Device";
constexpr std::string_view ACQUISITION_ID = "AcqId";
constexpr std::string_view TUBES_IN_DOUBT = "Tubes in Doubt"; // serial numbers, for the next start of the program
constexpr char SEPARATOR = '\n';

bool IsDefaultProfileName(std::string_view name) {
    return name == DEFAULT_NAME;
}

static std::set<std::string> LoadDoubts(const CSettings& settings) {
    const TStringList serials =
        SplitStringList(settings.Root(DEVICES_REGISTRY_PATH).GetText("", TUBES_IN_DOUBT), {&SEPARATOR, 1});
    return {serials.begin(), serials.end()};
}

static void SaveDoubts(const CSettings& settings, const std::set<std::string>& doubts) {
    if (doubts != LoadDoubts(settings))
        (void)settings.Root(DEVICES_REGISTRY_PATH)
            .SetText("", TUBES_IN_DOUBT, JoinStringList({doubts.begin(), doubts.end()}, SEPARATOR));
}

void RememberTubeInDoubt(const CSettings& settings) {
    std::set<std::string> doubts = LoadDoubts(settings);
    const std::string last = settings.Root(DEVICES_REGISTRY_PATH).GetText("", LAST_DEVICE, DEFAULT_NAME);
    doubts.insert(IsDefaultProfileName(last) ? "" : last);
    SaveDoubts(settings, doubts);
}

CDeviceManager::CDeviceManager(TServices& services, CPortOpener& ports, CModalWait& wait)
    : m_services(services), m_ports(ports), m_wait(wait) {}

CDeviceManager::~CDeviceManager() {
    if (m_thread.joinable())
        m_thread.join();
    // Others may still hold a share of either.
    for (const std::shared_ptr<CThreadDevice>& device : {m_device, m_created}) {
        if (device)
            device->StopDeviceThread();
    }
}

static std::string NameOf(const std::string& serial) {
    return IsDefaultProfileName(serial) || serial.empty() ? LoadText(IDS_DEVICE_DEFAULT) : serial;
}

static std::string WithDoubt(const std::string& instrument) {
    return SafeFormat(LoadText(IDS_DEVICE_TUBE_IN_DOUBT), instrument);
}

void CDeviceManager::StartInitialization() {
    if (std::exchange(m_isInitializing, true))
        return;
    Q_EMIT DeviceEnding();
    const std::string caption = LoadText(IDS_DEVICE_CONNECTING);
    m_services.notices.ShowInstrument(m_device && !m_device->TubesInDoubt().empty() ? WithDoubt(caption) : caption);
    const auto initialize = [this, former = std::exchange(m_device, nullptr), index = m_nextIndex++] {
        m_created = CreateDevice(former, index);
        Notify(Address(), {EDeviceMessage::InitializationFinished, index});
    };
    try {
        m_thread = std::thread(initialize);
    } catch (const std::system_error&) {
        initialize();
    }
}

void CDeviceManager::StartDevice() {
    StartInitialization();
    m_isWaiting = true;
    m_wait.Run();
}

std::shared_ptr<CThreadDevice> CDeviceManager::CreateDevice(const std::shared_ptr<CThreadDevice>& former,
                                                            int index) const {
    if (former)
        former->StopDeviceThread();
    const std::set<std::string> doubts = former ? std::set<std::string>() : LoadDoubts(m_services.settings);
    auto device = std::make_shared<CThreadDevice>(index, Address(), m_ports, FindPort(doubts), m_services.settings);
    device->InitializeNow(former.get(), doubts);
    return device;
}

// That of a wanted instrument, else the first.
std::filesystem::path CDeviceManager::FindPort(const std::set<std::string>& wanted) const {
    if (!wanted.empty())
        for (const std::filesystem::path& port : m_ports.FindPorts())
            if (const auto serial = CUsbDevice(m_ports, port, m_services.settings).AskSerial(true);
                serial && wanted.contains(*serial))
                return port;
    return m_ports.FindPort();
}

void CDeviceManager::FinishInitialization() {
    if (!std::exchange(m_isInitializing, false))
        return;
    if (m_thread.joinable())
        m_thread.join();
    m_device = std::move(m_created);
    if (std::exchange(m_isWaiting, false))
        m_wait.End();
    OnDeviceConnected();
    if (!m_device->TubesInDoubt().empty() && !m_hasWarned)
        TellOfDoubts();
    Q_EMIT InitializationFinished();
}

bool CDeviceManager::IsDeviceConnected() const {
    return m_device && m_device->IsInstrumentThere();
}

void CDeviceManager::SwitchOff() {
    Q_EMIT DeviceEnding();
    if (m_thread.joinable())
        m_thread.join();
    const std::shared_ptr<CThreadDevice> device =
        std::move(std::exchange(m_isInitializing, false) ? m_created : m_device);
    if (std::exchange(m_isWaiting, false))
        m_wait.End();
    if (device && !Stop(*device))
        m_doubtful = device;
}

// False: a tube may still be on, which the next start of the program will know.
bool CDeviceManager::Stop(CThreadDevice& device) const {
    const bool isOff = device.StopDeviceThread();
    SaveDoubts(m_services.settings, device.TubesInDoubt());
    return isOff;
}

void CDeviceManager::ReleaseDevices() {
    SwitchOff();
    if (!m_doubtful)
        return;
    // The cable may come back while the user reads the warning, so another device goes on trying.
    m_isEnding = true;
    m_device = CreateDevice(std::exchange(m_doubtful, nullptr), m_nextIndex++);
    if (!m_device->TubesInDoubt().empty())
        ShowError(EDeviceError::TubeMayBeOn);
    Stop(*std::exchange(m_device, nullptr));
    m_isEnding = false;
}

void CDeviceManager::OnDeviceMessage(const TDeviceNotification& notification) {
    if (notification.message == EDeviceMessage::InitializationFinished)
        return FinishInitialization();
    // Whoever replaces a device also warns of a tube that it could not switch off.
    if (!m_device || notification.device != m_device->Index())
        return;
    if (notification.message == EDeviceMessage::ConnectionChanged && !m_isEnding) {
        OnDeviceConnected();
        if (IsDeviceConnected())
            Q_EMIT InitializationFinished();
    } else if (notification.message == EDeviceMessage::TubeDoubtChanged) {
        ShowInstrument();
    } else if (notification.message == EDeviceMessage::DppSettingsChanged) {
        Q_EMIT DppSettingsChanged();
    } else if (notification.message == EDeviceMessage::Error) {
        ShowError(notification.As<EDeviceError>());
    }
}

TMessageText CDeviceManager::DescribeError(EDeviceError error) const {
    return {0,
            {m_device ? m_device->GetErrorText(error) : GetDeviceErrorText(error)},
            error == EDeviceError::TubeMayBeOn ? EIcon::Stop : EIcon::Warning};
}

void CDeviceManager::ShowError(EDeviceError error) {
    const TMessageText message = DescribeError(error);
    if (FormatMessageText(message).empty() || !m_errorsOnScreen.insert(error).second)
        return;
    m_hasWarned |= error == EDeviceError::TubeMayBeOn;
    m_services.questions.Tell(message);
    m_errorsOnScreen.erase(error);
}

void CDeviceManager::TellOfDoubts() {
    const std::shared_ptr<CThreadDevice> device = m_device;
    if (device->Index() > 0 || device->Instrument().MayTubeBeOn())
        return ShowError(EDeviceError::TubeMayBeOn);
    // Their instruments are not here. One that was switched off by hand may never come back, and only the user knows.
    for (const std::string& serial : device->TubesInDoubt()) {
        if (m_services.questions.Confirm({IDS_DEVICE_LEFT_IN_DOUBT, {NameOf(serial)}, EIcon::Stop}))
            device->EndTubeDoubt(serial);
        else
            m_hasWarned = true;
    }
}

void CDeviceManager::OnDeviceConnected() {
    m_services.workplace.SetCurrentProfile(ChooseProfile());
    ShowInstrument();
    Q_EMIT m_services.changes.Profile();
    if (IsDeviceConnected() && m_device->Instrument().Traits().isProfileDamaged)
        m_services.questions.Tell({IDS_DEVICE_PROFILE_DAMAGED});
}

void CDeviceManager::ShowInstrument() {
    const std::string& serial = GetProfile().serial;
    std::string caption = SafeFormat("%s (%s)", NameOf(serial), GetDeviceDescription());
    std::set<std::string> doubts = m_device->TubesInDoubt();
    SaveDoubts(m_services.settings, doubts);
    m_hasWarned &= !doubts.empty();
    if (doubts.erase("") + doubts.erase(serial) > 0)
        caption = WithDoubt(caption);
    for (const std::string& other : doubts)
        caption += "; " + WithDoubt(other);
    m_services.notices.ShowInstrument(caption);
}

// Until an instrument has answered, the program works with the last one's profile.
THardwareProfile CDeviceManager::ChooseProfile() {
    CSettings devices = m_services.settings.Root(DEVICES_REGISTRY_PATH);
    if (!IsDeviceConnected()) {
        const std::string last = devices.GetText("", LAST_DEVICE, DEFAULT_NAME);
        const std::optional<THardwareProfile> stored = LoadProfileFromRegistry(InstrumentSettings(last));
        return stored ? *stored : LoadDefaultProfile();
    }
    const THardwareProfile profile = m_device->Instrument().GetProfile();
    // The settings only remember instruments: the program works on when they cannot be written.
    CSettings instrument = InstrumentSettings(profile.serial);
    (void)SaveProfileToRegistry(instrument, profile);
    (void)devices.SetText("", LAST_DEVICE, profile.serial.empty() ? DEFAULT_NAME : profile.serial);
    return profile;
}

CSettings CDeviceManager::InstrumentSettings(std::string_view serial) const {
    return ::InstrumentSettings(m_services.settings, serial);
}

std::string CDeviceManager::GetDeviceDescription() const {
    return m_device ? m_device->Instrument().GetDescription() : std::string();
}

const THardwareProfile& CDeviceManager::GetProfile() const {
    return m_services.workplace.GetCurrentProfile();
}

int32_t CDeviceManager::AcquisitionId(int increment) {
    CSettings instrument = InstrumentSettings();
    const auto id = static_cast<int32_t>(int64_t{instrument.GetInt("", ACQUISITION_ID)} + increment);
    return increment == 0 || instrument.SetInt("", ACQUISITION_ID, id) ? id : 0;
}

TStatus CDeviceManager::WriteProfileToDevice(const THardwareProfile& profile, ERestart restart) {
    if (profile.serial != GetProfile().serial)
        return MakeError(IDS_DEVICE_PROFILE_FOREIGN);
    if (!IsDeviceConnected() || !m_device->Instrument().WriteProfileToDevice(profile))
        return MakeError(IDS_DEVICE_PROFILE_NOT_WRITTEN);
    if (restart == ERestart::Yes)
        QMetaObject::invokeMethod(this, &CDeviceManager::RestartRequested, Qt::QueuedConnection);
    return {};
}
