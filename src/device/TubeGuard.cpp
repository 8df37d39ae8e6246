#include "device/TubeGuard.h"

#include "cmdlib/port/SerialPort.h"
#include "device/UsbDevice.h"

#include <atomic>
#include <csignal>
#include <cstring>
#include <optional>
#include <thread>
#include <utility>

#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace std::chrono_literals;

constexpr int NO_FILE = CTubeGuard::NO_PORT;
constexpr unsigned PATIENCE_SECONDS = 10; // with a program that is to end

enum class ENews : char { Port, OrderlyEnd };

// The program's end of the line to its guard.
static std::atomic<int> s_guard = NO_FILE;

// A file travels beside the news.
struct TPacket {
    explicit TPacket(ENews value = {}) : news(value) {
        message.msg_iov = &data;
        message.msg_iovlen = 1;
        message.msg_control = control;
        message.msg_controllen = sizeof(control);
    }
    TPacket(const TPacket&) = delete;
    TPacket& operator=(const TPacket&) = delete;

    ENews news;
    iovec data{&news, sizeof(news)};
    alignas(cmsghdr) char control[CMSG_SPACE(sizeof(int))] = {};
    msghdr message{};
};

static void Send(ENews news, int file = NO_FILE) {
    TPacket packet(news);
    if (file == NO_FILE) {
        packet.message.msg_controllen = 0;
    } else {
        cmsghdr* header = CMSG_FIRSTHDR(&packet.message);
        header->cmsg_level = SOL_SOCKET;
        header->cmsg_type = SCM_RIGHTS;
        header->cmsg_len = CMSG_LEN(sizeof(file));
        std::memcpy(CMSG_DATA(header), &file, sizeof(file));
    }
    // Somebody may have stopped or killed the guard, which must not hold up or end the program.
    sendmsg(s_guard, &packet.message, MSG_DONTWAIT | MSG_NOSIGNAL);
}

// What follows runs in the guard's process. Signal handlers need these two.
static pid_t s_program;
static volatile std::sig_atomic_t s_mayTubeBeOn = false;

static void OnEndOfSession(int number) {
    if (!s_mayTubeBeOn || getppid() != s_program)
        return;
    kill(s_program, number == SIGALRM ? SIGKILL : SIGTERM);
    if (number != SIGALRM)
        alarm(PATIENCE_SECONDS);
}

constexpr int HANDLED_SIGNALS[] = {SIGTERM, SIGHUP, SIGINT, SIGQUIT, SIGALRM};

// Nothing of the program stays open but the line to it, as the standard input.
static void Detach(int line) {
    const int nothing = open("/dev/null", O_RDWR);
    dup2(line, STDIN_FILENO);
    dup2(nothing, STDOUT_FILENO);
    dup2(nothing, STDERR_FILENO);
    close_range(STDERR_FILENO + 1, ~0U, 0);
    setsid();
    prctl(PR_SET_NAME, "tube guard"); // "killall Wyv" leaves it alone
    for (const int number : HANDLED_SIGNALS) {
        struct sigaction action {};
        action.sa_handler = OnEndOfSession;
        action.sa_flags = SA_RESTART;
        sigaction(number, &action, nullptr);
    }
}

struct TWatched {
    int port = NO_FILE; // while a tube may be on
    bool isUserTold = false;
};

// Returns when the program has ended, however it did.
static TWatched WatchProgram() {
    TWatched watched;
    for (;;) {
        TPacket packet;
        if (recvmsg(STDIN_FILENO, &packet.message, 0) <= 0)
            return watched;
        if (packet.news == ENews::OrderlyEnd) {
            watched.isUserTold = true;
            continue;
        }
        if (watched.port != NO_FILE)
            close(std::exchange(watched.port, NO_FILE));
        if (const cmsghdr* header = CMSG_FIRSTHDR(&packet.message))
            std::memcpy(&watched.port, CMSG_DATA(header), sizeof(watched.port));
        s_mayTubeBeOn = watched.port != NO_FILE;
    }
}

// False: the instrument does not confirm it.
static bool TryToSwitchOff(const std::shared_ptr<CSerialPort>& port) {
    CWyvUSBApp instrument;
    for (const int rate : CDevicePort::RATES) {
        (void)port->SetRate(rate);
        instrument.SetHandleToUSB(port);
        if (!instrument.DeviceStop())
            continue;
        const std::optional<TSpraxCoreState> state = instrument.GET_STATE();
        const std::optional<bool> isOn =
            state ? (state->status & STATUS_HIGH_VOLTAGE) != 0 : IsClockRunning(instrument, *port);
        return isOn == false;
    }
    return false;
}

static void WarnBeside(const std::function<void()>& warn) {
    if (fork() != 0)
        return;
    close_range(STDERR_FILENO + 1, ~0U, 0);
    for (const int number : HANDLED_SIGNALS)
        std::signal(number, SIG_DFL);
    warn();
    _exit(EXIT_SUCCESS);
}

// Until the instrument confirms it, or its cable is pulled.
static void SwitchOff(TWatched watched, const std::function<void()>& warn) {
    constexpr auto PAUSE = 1s;
    constexpr auto LONGEST_DOUBT = 10s;
    const auto start = std::chrono::steady_clock::now();
    std::shared_ptr<CSerialPort> port; // stays open, so that no other program comes between two tries
    while (watched.port != NO_FILE) {
        bool isReachable = true;
        if (!port) {
            const TResult<std::shared_ptr<CSerialPort>> taken = CSerialPort::TakeOver(dup(watched.port));
            isReachable = taken || taken.Error().code == ERROR_IN_USE;
            port = taken ? *taken : nullptr;
        }
        isReachable &= !port || port->IsAttached();
        if (isReachable && port && TryToSwitchOff(port))
            return;
        const bool isLate = std::chrono::steady_clock::now() - start >= LONGEST_DOUBT;
        if ((!isReachable || isLate) && !std::exchange(watched.isUserTold, true))
            WarnBeside(warn);
        if (!isReachable)
            return;
        std::this_thread::sleep_for(PAUSE);
    }
}

CTubeGuard::CTubeGuard(std::function<void()> warn) {
    int line[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, line) != 0)
        return;
    const pid_t program = getpid();
    const pid_t guard = fork();
    if (guard == 0) {
        s_program = program;
        Detach(line[1]);
        SwitchOff(WatchProgram(), warn);
        _exit(EXIT_SUCCESS);
    }
    close(line[1]);
    if (guard > 0)
        s_guard = line[0];
    else
        close(line[0]);
}

CTubeGuard::~CTubeGuard() {
    Send(ENews::OrderlyEnd);
}

void CTubeGuard::Tell(int port) {
    if (s_guard != NO_FILE)
        Send(ENews::Port, port);
}
