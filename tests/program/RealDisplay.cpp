#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

// These tests use a screen of the X Window System with a window manager, because clipboard, focus and pointer behave
// otherwise on the screen that Qt only pretends to have. The server draws into memory and chooses a free number itself.
// Both programs end with the tests, even when these crash.

namespace {

class CRealDisplay {
  public:
    CRealDisplay() {
        if (std::getenv("QT_QPA_PLATFORM"))
            return; // as on any screen that the developer names
        const std::string number = StartAndReadLine(
            {"Xvfb", "-displayfd", "1", "-screen", "0", "1366x768x24", "-nolisten", "tcp", "-noreset"});
        setenv("DISPLAY", (':' + number).c_str(), 1);
        setenv("QT_QPA_PLATFORM", "xcb", 1);
        if (!number.empty())
            StartAndReadLine({"openbox", "--config-file", "/etc/xdg/openbox/rc.xml", "--startup", "echo ready"});
    }
    ~CRealDisplay() {
        for (const pid_t process : m_processes) {
            kill(process, SIGTERM);
            waitpid(process, nullptr, 0);
        }
    }

  private:
    // The line says that the program is ready. Without it the tests fail, because Qt finds no screen.
    std::string StartAndReadLine(std::vector<const char*> command) {
        int output[2];
        if (pipe2(output, O_CLOEXEC) != 0)
            return {};
        const pid_t process = fork();
        if (process == 0) {
            prctl(PR_SET_PDEATHSIG, SIGTERM);
            setpgid(0, 0); // Ctrl+C goes to the tests, which then end it
            dup2(output[1], STDOUT_FILENO);
            dup2(open("/dev/null", O_WRONLY), STDERR_FILENO);
            command.push_back(nullptr);
            execvp(command[0], const_cast<char**>(command.data()));
            _exit(1);
        }
        close(output[1]);
        m_processes.insert(m_processes.begin(), process);
        std::string line;
        for (char c = 0; read(output[0], &c, 1) == 1 && c != '\n';)
            line += c;
        return line; // the pipe stays open, or whatever the program still prints would end it
    }

    std::vector<pid_t> m_processes; // the last one first
};

const CRealDisplay TheDisplay; // made before Qt looks for a screen

} // namespace
