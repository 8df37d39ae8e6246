#include "Controls.h"
#include "Terminal.h"

#include <algorithm>
#include <csignal>
#include <iostream>

#include <poll.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace simulator;
using namespace std::chrono_literals;

static void PrintHelp() {
    std::cout << "A simulated spectrometer on a serial port.\n\nOptions:\n"
              << OptionsHelp() << "\nWhile it runs, lines on the standard input:\n"
              << ControlsHelp() << "\nModels:\n";
    for (const TModel& model : Models())
        std::cout << "  " << model.name << ": " << model.text << "\n";
    std::cout << "\nSamples: " << SampleNames() << "\n";
}

// Every line is answered with "ok" or a reason, for programs that steer the simulator.
static void Steer(CSimulator& simulator, CTerminal& terminal, const std::string& line) {
    if (line.find_first_not_of(" \t\r") == line.npos)
        return;
    const int connection = simulator.Connection();
    bool isDone = Control(simulator, line, std::cout);
    if (simulator.Connection() == 0) {
        terminal.Unplug();
    } else if (simulator.Connection() != connection) {
        isDone = terminal.Plug();
        std::cout << (isDone ? "port " + terminal.Port() : "No port can be made.") << "\n";
    }
    std::cout << (isDone ? "ok\n" : "") << std::flush;
}

static volatile std::sig_atomic_t s_isEnded = 0;

static void Run(CSimulator& simulator, CTerminal& terminal) {
    // What hours with the tube on have counted must not keep the next command waiting.
    constexpr CSimulator::TTime LONGEST_STEP = 500ms;
    std::string input;
    // Steered by another program, the simulator ends with it; started in the background, it has no input to heed.
    struct stat kind {};
    const bool isSteered = fstat(STDIN_FILENO, &kind) == 0 && !S_ISCHR(kind.st_mode) && !S_ISREG(kind.st_mode);
    bool hasInput = true;
    const auto start = std::chrono::steady_clock::now();
    const auto now = [&] { return std::chrono::steady_clock::now() - start; };
    while (!s_isEnded) {
        pollfd files[] = {{terminal.File(), POLLIN, 0}, {hasInput ? STDIN_FILENO : -1, POLLIN, 0}};
        const CSimulator::TTime due = simulator.NextReply().value_or(now() + LONGEST_STEP);
        const timespec wait{0, std::clamp<CSimulator::TTime>(due - now(), 0ms, LONGEST_STEP).count()};
        ppoll(files, 2, &wait, nullptr);

        simulator.AdvanceTo(now());
        if (files[0].revents)
            simulator.Receive(terminal.Read(), terminal.Rate());
        terminal.Write(simulator.TakeArrivedReplies());
        if (files[1].revents) {
            char bytes[512];
            const ssize_t count = read(STDIN_FILENO, bytes, sizeof(bytes));
            hasInput = count > 0;
            if (!hasInput && isSteered)
                return;
            input.append(bytes, std::max<ssize_t>(count, 0));
            for (size_t end; (end = input.find('\n')) != std::string::npos; input.erase(0, end + 1))
                Steer(simulator, terminal, input.substr(0, end));
        }
    }
}

static int Fail(const std::string& text) {
    std::cerr << text << std::endl;
    return 1;
}

int main(int argc, char** argv) {
    const std::vector<std::string> words(argv + 1, argv + argc);
    if (std::ranges::count(words, "--help") > 0) {
        PrintHelp();
        return 0;
    }
    std::string problem;
    const std::optional<TOptions> options = ParseOptions(words, problem);
    if (!options)
        return Fail(problem + "\nSee --help.");
    CSimulator simulator(*options);
    for (const std::string& line : options->controls) {
        if (!Control(simulator, line, std::cerr))
            return Fail("Not possible: --" + line);
    }
    CTerminal terminal(options->link);
    if (!terminal.Plug())
        return Fail("No port can be made" + (options->link.empty() ? "." : " as " + options->link + "."));
    std::cout << "port " << terminal.Port() << "\nStart the program with WYV_INSTRUMENT_PORT=" << terminal.Port()
              << std::endl;

    // Told to end because its program was killed, it stays until the tube's guard has reached it.
    constexpr unsigned GRACE_SECONDS = 2;
    std::signal(SIGTERM, [](int) { alarm(GRACE_SECONDS); });
    for (const int number : {SIGINT, SIGALRM})
        std::signal(number, [](int) { s_isEnded = 1; });
    Run(simulator, terminal);
}
