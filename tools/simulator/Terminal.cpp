#include "Terminal.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <utility>

#include <fcntl.h>
#include <sys/ioctl.h>
#include <termios.h>
#include <unistd.h>

namespace simulator {

bool CTerminal::Plug() {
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

void CTerminal::Unplug() {
    if (m_slave >= 0)
        close(std::exchange(m_slave, -1));
    if (m_master >= 0)
        close(std::exchange(m_master, -1));
    std::error_code error;
    if (!m_port.empty() && std::filesystem::read_symlink(m_link, error) == m_port)
        std::filesystem::remove(m_link, error);
    m_port.clear();
}

int CTerminal::Rate() const {
    termios settings;
    const speed_t speed = tcgetattr(m_master, &settings) == 0 ? cfgetospeed(&settings) : B0;
    return speed == B115200 ? 115200 : speed == B921600 ? 921600 : 0;
}

std::string CTerminal::Read() {
    // A program that is killed would leave it exclusive, which a real port is only until its last closing.
    ioctl(m_slave, TIOCNXCL);
    char bytes[512];
    const ssize_t count = read(m_master, bytes, sizeof(bytes));
    return std::string(bytes, std::max<ssize_t>(count, 0));
}

// A reply always fits the terminal's buffer once its reader takes the earlier ones; what does not is lost, as on a real
// line.
void CTerminal::Write(std::string_view bytes) {
    if (!bytes.empty()) {
        [[maybe_unused]] const ssize_t count = write(m_master, bytes.data(), bytes.size());
    }
}

} // namespace simulator
