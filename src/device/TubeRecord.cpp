#include "device/TubeRecord.h"

#include "device/DeviceMessages.h"
#include "device/TubeGuard.h"
#include "platform/Files.h"

#include <algorithm>
#include <sstream>
#include <system_error>

using namespace std::chrono_literals;

constexpr char AFTER_BRIDGE = '\t';

CTubeRecord::CTubeRecord(std::filesystem::path file, CMessageReceiver::TAddress listener)
    : m_file(std::move(file)), m_listener(listener) {
    const TResult<std::string> left = ReadWholeFile(m_file);
    std::istringstream lines(left ? *left : std::string());
    for (std::string line; std::getline(lines, line);)
        if (const size_t end = line.find(AFTER_BRIDGE); end != line.npos)
            m_tubes[line.substr(0, end)] = {line.substr(end + 1), EState::InDoubt};
    m_written = Content();
    try {
        m_writer = std::jthread([this](const std::stop_token& end) { KeepWritten(end); });
    } catch (const std::system_error&) {
        // As when the file cannot be written: the program measures on.
    }
}

std::string CTubeRecord::Content() const {
    std::string content;
    for (const auto& [bridge, tube] : m_tubes)
        content += bridge + AFTER_BRIDGE + tube.name + '\n';
    return content;
}

void CTubeRecord::KeepWritten(const std::stop_token& end) {
    std::unique_lock lock(m_lock);
    while (m_changed.wait(lock, end, [this] { return m_written != Content(); })) {
        const std::string content = Content();
        m_written.reset();
        lock.unlock();
        (void)ReplaceWholeFile(m_file, content);
        lock.lock();
        m_written = content;
        m_changed.notify_all();
    }
}

void CTubeRecord::Prepare(const std::string& bridge, const std::string& name) {
    const std::lock_guard lock(m_lock);
    m_tubes.try_emplace(bridge, name, EState::Prepared);
    m_changed.notify_all();
}

void CTubeRecord::SetOn(const std::string& bridge, const std::string& name, int port) {
    constexpr auto PATIENCE = 1s;
    std::unique_lock lock(m_lock);
    TTube& tube = m_tubes.try_emplace(bridge, name, EState::Prepared).first->second;
    tube.state = std::max(tube.state, EState::On);
    // A lost instrument that is back does not take the guard from the one that measures.
    const auto guarded = m_tubes.find(m_guarded);
    if (tube.state == EState::On || guarded == m_tubes.end() || guarded->second.state != EState::On) {
        m_guarded = bridge;
        CTubeGuard::Tell(port);
    }
    m_changed.notify_all();
    m_changed.wait_for(lock, PATIENCE, [this] { return m_written == Content(); });
}

void CTubeRecord::SetOff(const std::string& bridge) {
    const std::lock_guard lock(m_lock);
    const auto tube = m_tubes.extract(bridge);
    if (!tube)
        return;
    m_changed.notify_all();
    if (bridge == m_guarded)
        CTubeGuard::Tell(CTubeGuard::NO_PORT);
    if (tube.mapped().state >= EState::InDoubt)
        TellListener();
}

void CTubeRecord::SetUnconfirmed(const std::string& bridge) {
    const std::lock_guard lock(m_lock);
    const auto tube = m_tubes.find(bridge);
    if (tube == m_tubes.end() || tube->second.state >= EState::InDoubt)
        return;
    if (tube->second.state == EState::Prepared) {
        m_tubes.erase(tube);
        m_changed.notify_all();
    } else {
        tube->second.state = EState::InDoubt;
        TellListener();
    }
}

void CTubeRecord::TellListener() const {
    CDeviceListener::Notify(m_listener, {EDeviceMessage::TubeDoubtChanged});
}

bool CTubeRecord::MayBeOn(const std::string& bridge) const {
    const std::lock_guard lock(m_lock);
    const auto tube = m_tubes.find(bridge);
    return tube != m_tubes.end() && tube->second.state >= EState::On;
}

std::map<std::string, std::string> CTubeRecord::Doubts() const {
    const std::lock_guard lock(m_lock);
    std::map<std::string, std::string> doubts;
    for (const auto& [bridge, tube] : m_tubes)
        if (tube.state >= EState::InDoubt)
            doubts[bridge] = tube.name;
    return doubts;
}

bool CTubeRecord::TakeNews() {
    const std::lock_guard lock(m_lock);
    bool isNews = false;
    for (auto& [bridge, tube] : m_tubes)
        if (tube.state == EState::InDoubt) {
            tube.state = EState::Told;
            isNews = true;
        }
    return isNews;
}
