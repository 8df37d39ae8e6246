#include "device/TubeRecord.h"

#include "device/DeviceMessages.h"
#include "device/TubeGuard.h"
#include "platform/Files.h"
#include "platform/SettingsFlush.h"
#include "profile/HardwareProfile.h"

#include <algorithm>
#include <system_error>

CTubeRecord::CTubeRecord(const CSettings& settings, CMessageReceiver::TAddress listener)
    : m_settings(settings.Root(DEVICES_REGISTRY_PATH).Section("Tubes in Doubt")), m_listener(listener) {
    // Only one program at a time works with a data folder. The tubes of others are not left on, but in use.
    for (const std::string& serial : m_settings.ValueNames(""))
        if (m_settings.GetText("", serial) == DataRoot())
            m_tubes[serial] = ETube::InDoubt;
}

CTubeRecord::~CTubeRecord() {
    AwaitWriting();
}

void CTubeRecord::Prepare(const std::string& serial) {
    const std::lock_guard lock(m_lock);
    Write(serial);
}

// The program measures on when its settings cannot be written.
void CTubeRecord::Write(const std::string& serial) {
    if (!m_tubes.try_emplace(serial, ETube::Prepared).second)
        return;
    AwaitWriting();
    auto write = [settings = m_settings, serial]() mutable {
        (void)settings.SetText("", serial, DataRoot().string());
        FlushSettings();
    };
    try {
        m_writer = std::thread(write);
    } catch (const std::system_error&) {
        write();
    }
}

void CTubeRecord::AwaitWriting() {
    if (m_writer.joinable())
        m_writer.join();
}

void CTubeRecord::SetOn(const std::string& serial, int port) {
    const std::lock_guard lock(m_lock);
    Write(serial);
    AwaitWriting();
    m_tubes[serial] = std::max(m_tubes[serial], ETube::On);
    m_guarded = serial;
    CTubeGuard::Tell(port);
}

void CTubeRecord::SetOff(const std::string& serial) {
    const std::lock_guard lock(m_lock);
    if (const auto tube = m_tubes.find(serial); tube != m_tubes.end())
        Erase(tube);
}

void CTubeRecord::SetUnconfirmed(const std::string& serial) {
    const std::lock_guard lock(m_lock);
    const auto tube = m_tubes.find(serial);
    if (tube == m_tubes.end() || tube->second >= ETube::InDoubt)
        return;
    if (tube->second == ETube::Prepared)
        return Erase(tube);
    tube->second = ETube::InDoubt;
    TellListener();
}

void CTubeRecord::Erase(TTubes::iterator tube) {
    AwaitWriting();
    (void)m_settings.DeleteValue("", tube->first);
    if (tube->first == m_guarded)
        CTubeGuard::Tell(CTubeGuard::NO_PORT);
    const bool wasInDoubt = tube->second >= ETube::InDoubt;
    m_tubes.erase(tube);
    if (wasInDoubt)
        TellListener();
}

void CTubeRecord::TellListener() const {
    CDeviceListener::Notify(m_listener, {EDeviceMessage::TubeDoubtChanged});
}

bool CTubeRecord::MayBeOn(const std::string& serial) const {
    const std::lock_guard lock(m_lock);
    return m_tubes.contains(serial);
}

std::set<std::string> CTubeRecord::Doubts() const {
    const std::lock_guard lock(m_lock);
    std::set<std::string> doubts;
    for (const auto& [serial, tube] : m_tubes)
        if (tube >= ETube::InDoubt)
            doubts.insert(serial);
    return doubts;
}

bool CTubeRecord::TakeNews() {
    const std::lock_guard lock(m_lock);
    bool isNews = false;
    for (auto& [serial, tube] : m_tubes)
        if (tube == ETube::InDoubt) {
            tube = ETube::Told;
            isNews = true;
        }
    return isNews;
}
