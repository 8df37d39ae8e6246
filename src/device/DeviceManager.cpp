#include "device/DeviceManager.h"

#include "common/Paths.h"
#include "device/Ids.h"
#include "device/InstrumentSettings.h"
#include "platform/Files.h"
#include "platform/Resources.h"
#include "profile/DefaultInstrument.h"
#include "services/Changes.h"
#include "services/Notices.h"
#include "services/ProgramWorkplace.h"

#include <algorithm>
#include <system_error>
#include <utility>

using namespace std::chrono_literals;

constexpr std::string_view DEFAULT_NAME = "Default";
constexpr std::string_view ACQUISITION_ID = "AcqId";

CDeviceManager::CDeviceManager(TServices& services, CPortOpener& ports, CModalWait& wait)
    : m_services(services), m_ports(ports), m_wait(wait), m_tubes(DataRoot() / "Tubes in Doubt.txt", Address()) {}

CDeviceManager::~CDeviceManager() {
    if (m_thread.joinable())
        m_thread.join();
    // Others may still hold a share of either.
    for (const std::shared_ptr<CThreadDevice>& device : {m_device, m_created}) {
        if (device)
            device->StopDeviceThread();
    }
}

std::string InstrumentName(const std::string& serial) {
    return serial == DEFAULT_NAME || serial.empty() ? LoadText(IDS_DEVICE_DEFAULT) : serial;
}

static std::string WithDoubt(const std::string& instrument) {
    return SafeFormat(LoadText(IDS_DEVICE_TUBE_IN_DOUBT), instrument);
}

void CDeviceManager::StartInitialization() {
    if (std::exchange(m_isInitializing, true))
        return;
    Q_EMIT DeviceEnding();
    const std::string caption = LoadText(IDS_DEVICE_CONNECTING);
    m_services.notices.ShowInstrument(m_tubes.Doubts().empty() ? caption : WithDoubt(caption));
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

std::shared_ptr<CThreadDevice> CDeviceManager::CreateDevice(const std::shared_ptr<CThreadDevice>& former, int index) {
    if (former)
        former->StopDeviceThread();
    AwaitGuard();
    auto device = std::make_shared<CThreadDevice>(index, Address(), m_ports, m_ports.FindInstrument(),
                                                  m_services.settings, m_tubes);
    device->InitializeNow(former.get());
    return device;
}

// That of a program that has died has the port until the tube is off.
void CDeviceManager::AwaitGuard() const {
    constexpr auto PAUSE = 100ms;
    constexpr int MOST_PAUSES = 30;
    const auto isGuarded = [this, doubts = m_tubes.Doubts()](const TAttachedInstrument& attached) {
        if (!doubts.contains(attached.bridge))
            return false;
        const auto opened = m_ports.Open(attached.port);
        return !opened && opened.Error().code == ERROR_IN_USE;
    };
    for (int pauses = 0; pauses < MOST_PAUSES && std::ranges::any_of(m_ports.FindInstruments(), isGuarded); ++pauses)
        m_ports.Wait(PAUSE, {});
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
    if (m_device && m_tubes.TakeNews()) // the program may have been told to end during a message
        TellOfDoubts();
    Q_EMIT InitializationFinished();
}

bool CDeviceManager::IsDeviceConnected() const {
    return m_device && m_device->IsInstrumentThere();
}

// Empty: it is closed.
static std::string OpenShutterOf(CUsbDevice& instrument) {
    return instrument.MayShutterBeOpen() ? instrument.Bridge() : std::string();
}

void CDeviceManager::SwitchOff() {
    Q_EMIT DeviceEnding();
    if (m_thread.joinable())
        m_thread.join();
    const std::shared_ptr<CThreadDevice> device =
        std::move(std::exchange(m_isInitializing, false) ? m_created : m_device);
    if (std::exchange(m_isWaiting, false))
        m_wait.End();
    if (!device)
        return;
    device->StopDeviceThread();
    m_openShutter = OpenShutterOf(device->Instrument());
}

void CDeviceManager::ReleaseDevices() {
    SwitchOff();
    if (!m_tubes.Doubts().empty()) {
        // The cable may be back, or come back while the user reads the warning. No other instrument is connected to.
        std::vector<TAttachedInstrument> lost = m_ports.FindInstruments();
        std::erase_if(lost, [this](const auto& attached) { return !m_tubes.Doubts().contains(attached.bridge); });
        lost.resize(1);
        CThreadDevice device(m_nextIndex++, Address(), m_ports, lost[0], m_services.settings, m_tubes);
        device.InitializeNow();
        if (!m_tubes.Doubts().empty())
            m_services.questions.Tell({IDS_DEVICE_ENDS_IN_DOUBT, {}, EIcon::Stop});
        device.StopDeviceThread();
        if (m_openShutter.empty() || m_openShutter == device.Instrument().Bridge())
            m_openShutter = OpenShutterOf(device.Instrument());
    }
    if (!std::exchange(m_openShutter, {}).empty() && m_tubes.Doubts().empty())
        m_services.questions.Tell({IDS_DEVICE_SHUTTER_MAY_BE_OPEN, {}, EIcon::Stop});
}

void CDeviceManager::OnDeviceMessage(const TDeviceNotification& notification) {
    if (notification.message == EDeviceMessage::InitializationFinished)
        return FinishInitialization();
    if (notification.message == EDeviceMessage::TubeDoubtChanged && m_device)
        return ShowInstrument();
    // Whoever replaces a device also warns of a tube that it could not switch off.
    if (!m_device || notification.device != m_device->Index())
        return;
    if (notification.message == EDeviceMessage::ConnectionChanged) {
        OnDeviceConnected();
        if (IsDeviceConnected())
            Q_EMIT InitializationFinished();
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
    if (error == EDeviceError::TubeMayBeOn)
        m_tubes.TakeNews();
    m_services.questions.Tell(message);
    m_errorsOnScreen.erase(error);
}

void CDeviceManager::TellOfDoubts() {
    if (m_device->Index() > 0 || (IsDeviceConnected() && m_device->Instrument().IsTubeInDoubt()))
        return ShowError(EDeviceError::TubeMayBeOn);
    // Their instruments are not here. One that was switched off by hand may never come back, and only the user knows.
    for (const auto& [bridge, name] : m_tubes.Doubts())
        if (m_services.questions.Confirm({IDS_DEVICE_LEFT_IN_DOUBT, {InstrumentName(name)}, EIcon::Stop}) &&
            !IsConnectedTo(bridge)) // one that has come back meanwhile speaks for itself
            m_tubes.SetOff(bridge);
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
    std::string caption = SafeFormat("%s (%s)", InstrumentName(serial), GetDeviceDescription());
    std::map<std::string, std::string> doubts = m_tubes.Doubts();
    const auto own = std::ranges::find_if(doubts, [&](const auto& doubt) {
        return IsDeviceConnected() ? IsConnectedTo(doubt.first) : doubt.second == serial;
    });
    if (own != doubts.end()) {
        caption = WithDoubt(caption);
        doubts.erase(own);
    }
    for (const auto& [bridge, name] : doubts)
        caption += "; " + WithDoubt(InstrumentName(name));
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

bool CDeviceManager::IsConnectedTo(const std::string& bridge) const {
    return IsDeviceConnected() && m_device->Instrument().Bridge() == bridge;
}

std::string CDeviceManager::GetDeviceDescription() const {
    return m_device ? m_device->Instrument().GetDescription() : std::string();
}

const THardwareProfile& CDeviceManager::GetProfile() const {
    return m_services.workplace.GetCurrentProfile();
}

int32_t CDeviceManager::NextAcquisitionId() {
    CSettings instrument = InstrumentSettings();
    const auto id = static_cast<int32_t>(int64_t{instrument.GetInt("", ACQUISITION_ID)} + 1);
    return instrument.SetInt("", ACQUISITION_ID, id) ? id : 0;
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
