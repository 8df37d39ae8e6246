#include "Line.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <utility>

#include <fcntl.h>
#include <termios.h>
#include <unistd.h>

using namespace std::chrono_literals;

constexpr auto LATE = 150ms; // programs ask again after 100 ms

CLine::CLine(std::string link, int rate, bool tellsRefusals, const std::string& log)
    : m_link(std::move(link)), m_rate(rate), m_tellsRefusals(tellsRefusals) {
    if (!log.empty())
        m_log.open(log);
}

bool CLine::Plug() {
    Unplug();
    m_master = posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC | O_NONBLOCK);
    if (m_master < 0 || grantpt(m_master) != 0 || unlockpt(m_master) != 0)
        return false;
    m_port = ptsname(m_master);
    m_slave = open(m_port.c_str(), O_RDWR | O_NOCTTY | O_CLOEXEC);
    termios settings;
    if (m_slave < 0 || tcgetattr(m_slave, &settings) != 0)
        return false;
    cfmakeraw(&settings);
    tcsetattr(m_slave, TCSANOW, &settings);
    if (m_link.empty())
        return true;
    std::error_code error;
    if (std::filesystem::is_symlink(m_link, error))
        std::filesystem::remove(m_link, error);
    std::filesystem::create_symlink(m_port, m_link, error);
    return !error;
}

void CLine::Unplug() {
    if (m_slave >= 0)
        close(std::exchange(m_slave, -1));
    if (m_master >= 0)
        close(std::exchange(m_master, -1));
    std::error_code error;
    if (!m_port.empty() && std::filesystem::read_symlink(m_link, error) == m_port)
        std::filesystem::remove(m_link, error);
    m_port.clear();
    m_late.clear();
    m_reader = {};
}

bool CLine::IsRateRight() const {
    termios settings;
    const speed_t speed = m_rate == 921600 ? B921600 : B115200;
    return tcgetattr(m_master, &settings) == 0 && cfgetospeed(&settings) == speed;
}

void CLine::Disturb(EFault fault, int count, std::optional<uint8_t> command) {
    m_disturbance = {fault, count, command};
}

EFault CLine::NextFault(uint8_t command) {
    if (m_disturbance.count == 0 || m_disturbance.command.value_or(command) != command)
        return EFault::None;
    --m_disturbance.count;
    return m_disturbance.fault;
}

void CLine::Receive(const TAnswer& answer) {
    char bytes[512];
    const ssize_t count = read(m_master, bytes, sizeof(bytes));
    if (count <= 0 || !IsRateRight())
        return;
    Log('>', {bytes, static_cast<size_t>(count)});
    for (const char byte : std::string_view(bytes, count)) {
        const std::optional<TRequest> request = m_reader.Add(byte);
        if (!request)
            continue;
        const std::optional<std::string> payload = answer(*request);
        if (!payload && !m_tellsRefusals)
            continue;
        const EFault fault = NextFault(request->command);
        const std::string wire = MakeReply(*request, payload.has_value(), payload.value_or(""), fault);
        if (fault == EFault::Silence)
            continue;
        // As on a real line, no reply overtakes an earlier one.
        if (fault == EFault::Late || !m_late.empty())
            m_late.push_back({TClock::now() + (fault == EFault::Late ? LATE : 0ms), wire});
        else
            Send(wire);
    }
}

int CLine::SendDue() {
    while (!m_late.empty()) {
        const auto wait = std::chrono::ceil<std::chrono::milliseconds>(m_late.front().due - TClock::now());
        if (wait > 0ms)
            return static_cast<int>(wait.count());
        Send(m_late.front().wire);
        m_late.erase(m_late.begin());
    }
    return -1;
}

void CLine::Send(const std::string& wire) {
    Log('<', wire);
    // A reply always fits the terminal's buffer once its reader takes the earlier ones; what does not is lost, as on a
    // real line.
    [[maybe_unused]] const ssize_t count = write(m_master, wire.data(), wire.size());
}

void CLine::Log(char direction, std::string_view wire) {
    if (!m_log.is_open())
        return;
    m_log << direction << std::hex << std::uppercase;
    for (const char byte : wire)
        m_log << ' ' << (static_cast<uint8_t>(byte) < 16 ? "0" : "") << int{static_cast<uint8_t>(byte)};
    m_log << std::endl;
}
