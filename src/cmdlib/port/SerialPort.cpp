#include "cmdlib/port/SerialPort.h"

#include "platform/Files.h"

#include <algorithm>
#include <atomic>
#include <cerrno>

#include <fcntl.h>
#include <linux/serial.h>
#include <poll.h>
#include <sys/file.h>
#include <sys/ioctl.h>
#include <termios.h>
#include <unistd.h>

using namespace std::chrono_literals;

// A signal handler can reach no object, so SendLastBytes keeps what it needs here.
constexpr int NO_FILE = -1;
static std::atomic<int> s_openFiles[] = {NO_FILE, NO_FILE, NO_FILE, NO_FILE}; // more than the program ever opens
static std::atomic<bool> s_isSilenced = false;
static_assert(std::atomic<int>::is_always_lock_free && std::atomic<bool>::is_always_lock_free);

// Puts one file into the place of another.
static void KeepFile(int former, int file) {
    for (std::atomic<int>& kept : s_openFiles) {
        int expected = former;
        if (kept.compare_exchange_strong(expected, file))
            return;
    }
}

TResult<std::shared_ptr<CSerialPort>> CSerialPort::Open(const std::filesystem::path& device) {
    const int file = open(device.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
    if (file < 0)
        return SystemError();
    return TakeOver(file);
}

TResult<std::shared_ptr<CSerialPort>> CSerialPort::TakeOver(int file) {
    // Exclusive mode does not stop an administrator, the lock stops every program that asks for it.
    if (flock(file, LOCK_EX | LOCK_NB) != 0) {
        close(file);
        return SystemError(EBUSY);
    }
    const std::shared_ptr<CSerialPort> port(new CSerialPort(file));

    termios settings;
    if (tcgetattr(file, &settings) != 0 || ioctl(file, TIOCEXCL) != 0)
        return SystemError();

    cfmakeraw(&settings);
    settings.c_cflag &= ~(CSTOPB | CRTSCTS | HUPCL);
    settings.c_cflag |= CLOCAL | CREAD;
    settings.c_cc[VMIN] = 0;
    settings.c_cc[VTIME] = 0;
    if (tcsetattr(file, TCSANOW, &settings) != 0)
        return SystemError();

    // Opening raised the modem lines. A pseudo-terminal has none.
    const int lines = TIOCM_DTR | TIOCM_RTS;
    if (ioctl(file, TIOCMBIC, &lines) != 0 && errno != ENOTTY)
        return SystemError();

    // USB bridges hold small replies back for 16 ms otherwise. Without it everything works, only slower.
    serial_struct serial;
    if (ioctl(file, TIOCGSERIAL, &serial) == 0) {
        serial.flags |= ASYNC_LOW_LATENCY;
        ioctl(file, TIOCSSERIAL, &serial);
    }
    KeepFile(NO_FILE, file);
    return port;
}

void CSerialPort::SendLastBytes(std::string_view bytes) {
    const auto isOpen = [](int file) { return file != NO_FILE; };
    if (std::ranges::none_of(s_openFiles, isOpen))
        return;
    s_isSilenced = true;
    // Another thread may be in the middle of a purge or a request, and the line may damage a frame.
    constexpr int REPEATS = 3;
    constexpr int PAUSE = 20; // ms
    for (int i = 0; i < REPEATS; ++i) {
        for (const int file : s_openFiles)
            if (isOpen(file)) [[maybe_unused]]
                const ssize_t count = write(file, bytes.data(), bytes.size());
        poll(nullptr, 0, PAUSE);
    }
}

CSerialPort::~CSerialPort() {
    KeepFile(m_file, NO_FILE);
    // Another process may share the file, and a pseudo-terminal would stay exclusive after its closing.
    ioctl(m_file, TIOCNXCL);
    flock(m_file, LOCK_UN);
    close(m_file);
}

TStatus CSerialPort::SetRate(int rate) {
    termios settings;
    if (tcgetattr(m_file, &settings) != 0)
        return SystemError();
    const speed_t speed = rate == 115200 ? B115200 : rate == 921600 ? B921600 : B0;
    if (speed == B0)
        return SystemError(EINVAL);
    if (cfsetspeed(&settings, speed) != 0 || tcsetattr(m_file, TCSANOW, &settings) != 0)
        return SystemError();
    return {};
}

void CSerialPort::Purge() {
    if (!s_isSilenced)
        tcflush(m_file, TCIOFLUSH);
}

bool CSerialPort::WaitFor(short events, std::chrono::milliseconds wait) const {
    pollfd request{m_file, events, 0};
    const auto end = std::chrono::steady_clock::now() + wait;
    int result;
    do {
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - std::chrono::steady_clock::now());
        result = poll(&request, 1, static_cast<int>(std::max(left, 0ms).count()));
    } while (result < 0 && errno == EINTR);
    return result > 0 && (request.revents & events);
}

bool CSerialPort::IsAttached() const {
    pollfd request{m_file, 0, 0};
    return poll(&request, 1, 0) == 0;
}

bool CSerialPort::Write(std::string_view bytes) {
    const auto end = std::chrono::steady_clock::now() + 100ms + std::chrono::milliseconds(bytes.size());
    while (!bytes.empty()) {
        if (s_isSilenced)
            return false;
        const ssize_t count = write(m_file, bytes.data(), bytes.size());
        if (count > 0) {
            bytes.remove_prefix(count);
            continue;
        }
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - std::chrono::steady_clock::now());
        if ((count < 0 && errno != EAGAIN && errno != EINTR) || left <= 0ms || !WaitFor(POLLOUT, left))
            return false;
    }
    return true;
}

size_t CSerialPort::Read(std::span<char> bytes, std::chrono::milliseconds wait) {
    if (!WaitFor(POLLIN, wait))
        return 0;
    const ssize_t count = read(m_file, bytes.data(), bytes.size());
    return count > 0 ? count : 0;
}
