#include "device/EmergencyStop.h"

#include "cmdlib/port/SerialPort.h"

#include <cerrno>
#include <csignal>
#include <cstdlib>

constexpr std::string_view STOP_FRAME = "\xAA\x03\x04\xF9";

constexpr int CRASHES[] = {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT, SIGTRAP, SIGSYS};
constexpr int TERMINATIONS[] = {SIGTERM, SIGINT, SIGHUP, SIGQUIT, SIGPIPE, SIGALRM, SIGUSR1, SIGUSR2, SIGXCPU, SIGXFSZ};

static struct sigaction s_formerActions[NSIG];

void EmergencyStop() {
    const int error = errno;
    CSerialPort::SendLastBytes(STOP_FRAME);
    errno = error;
}

static void OnFatalSignal(int number, siginfo_t* info, void* context) {
    EmergencyStop();
    const struct sigaction& former = s_formerActions[number];
    sigaction(number, &former, nullptr);
    // A crash reporter gets the place of the crash. Else the signal comes again as soon as this handler has returned.
    if (former.sa_flags & SA_SIGINFO)
        former.sa_sigaction(number, info, context);
    else
        raise(number);
}

static void Catch(int number) {
    struct sigaction action {};
    action.sa_sigaction = OnFatalSignal;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    sigfillset(&action.sa_mask);
    sigaction(number, &action, &s_formerActions[number]);
}

// After an overflow of the stack a handler needs another one.
static void ProvideSignalStack() {
    static char memory[64 * 1024];
    stack_t stack{};
    if (sigaltstack(nullptr, &stack) == 0 && (stack.ss_flags & SS_DISABLE)) {
        stack = {.ss_sp = memory, .ss_flags = 0, .ss_size = sizeof(memory)};
        sigaltstack(&stack, nullptr);
    }
}

void InstallEmergencyStop() {
    ProvideSignalStack();
    for (const int number : CRASHES)
        Catch(number);
    for (const int number : TERMINATIONS) {
        struct sigaction present {};
        if (sigaction(number, nullptr, &present) == 0 && present.sa_handler == SIG_DFL)
            Catch(number);
    }
    std::atexit(EmergencyStop);
}
