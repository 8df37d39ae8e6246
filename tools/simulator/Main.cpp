#include "Instrument.h"
#include "Line.h"

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <fstream>
#include <iostream>
#include <iterator>
#include <map>
#include <sstream>

#include <poll.h>
#include <sys/stat.h>
#include <unistd.h>

struct TOption {
    const char* name;
    const char* argument;
    const char* help;
};

constexpr TOption OPTIONS[] = {
    {"--model", "NAME", "the kind of instrument, see below"},
    {"--sample", "SAMPLE", "a name, or a composition like \"Fe 68 Cr 18 Ni 14\""},
    {"--profile", "FILE", "the instrument's description; it says which filters there are"},
    {"--link", "PATH", "names the port, whatever its number is"},
    {"--rate", "NUMBER", "bits per second, 115200 (the default) or 921600"},
    {"--refusals", "told|silent", "whether commands it does not know or cannot follow get an answer"},
    {"--speed", "FACTOR", "lets the instrument's time pass faster"},
    {"--log", "FILE", "keeps every frame"},
};

// Everything that can be done to the running instrument, a line for each.
struct TSession {
    CInstrument& instrument;
    CLine& line;
};

struct TControl {
    const char* name;
    const char* arguments;
    const char* help;
    bool (*run)(TSession& session, std::istringstream& arguments);
};

constexpr std::pair<const char*, EFault> FAULTS[] = {
    {"sum", EFault::Sum},         {"status", EFault::Status},   {"echo", EFault::Echo}, {"length", EFault::Length},
    {"restart", EFault::Restart}, {"silence", EFault::Silence}, {"late", EFault::Late},
};

static bool Disturb(TSession& session, std::istringstream& arguments) {
    std::string name;
    int count = 1;
    arguments >> name >> count;
    const auto fault =
        std::find_if(std::begin(FAULTS), std::end(FAULTS), [&](const auto& row) { return row.first == name; });
    if (fault == std::end(FAULTS))
        return false;
    arguments.clear();
    int command = 0;
    const bool isForOne = static_cast<bool>(arguments >> std::hex >> command);
    session.line.Disturb(fault->second, count, isForOne ? std::optional<uint8_t>(command) : std::nullopt);
    return true;
}

static bool PlaceSample(CInstrument& instrument, const std::string& text) {
    const TComposition sample = ParseSample(text);
    if (!sample.empty())
        instrument.PlaceSample(sample);
    return !sample.empty();
}

constexpr TControl CONTROLS[] = {
    {"sample", "SAMPLE", "lays another sample on the instrument",
     [](TSession& session, std::istringstream& arguments) {
         std::string text;
         std::getline(arguments >> std::ws, text);
         return PlaceSample(session.instrument, text);
     }},
    {"lid", "open|closed", "an open lid switches the tube off",
     [](TSession& session, std::istringstream& arguments) {
         std::string state;
         arguments >> state;
         session.instrument.SetLid(state == "open");
         return state == "open" || state == "closed";
     }},
    {"skip", "SECONDS", "lets time pass at once",
     [](TSession& session, std::istringstream& arguments) {
         double seconds = -1;
         arguments >> seconds;
         if (seconds >= 0)
             session.instrument.Advance(seconds);
         return seconds >= 0;
     }},
    {"raise", "COUNTS", "adds to every channel; the counters on the wire end at 16777215",
     [](TSession& session, std::istringstream& arguments) {
         uint32_t value = 0;
         arguments >> value;
         session.instrument.RaiseCounts(value);
         return !arguments.fail();
     }},
    {"battery", "PERCENT", "2 to 10 is too weak for a measurement",
     [](TSession& session, std::istringstream& arguments) {
         int level = 0;
         arguments >> level;
         session.instrument.SetBattery(level);
         return !arguments.fail();
     }},
    {"changer", "STATE", "a fault of the sample changer: 2, 3 or 4; 0 mends it",
     [](TSession& session, std::istringstream& arguments) {
         int state = 0;
         arguments >> state;
         session.instrument.SetChangerFault(state);
         return !arguments.fail();
     }},
    {"spinner", "0|1", "1: a fault of the spinner",
     [](TSession& session, std::istringstream& arguments) {
         bool isFaulty = false;
         arguments >> isFaulty;
         session.instrument.SetSpinnerFault(isFaulty);
         return !arguments.fail();
     }},
    {"spoil", "FAULT [COUNT [COMMAND]]",
     "the next replies, all or those to one command: sum, status, echo, length, restart, silence or late", Disturb},
    {"unplug", "", "pulls the cable",
     [](TSession& session, std::istringstream&) {
         session.line.Unplug();
         return true;
     }},
    {"plug", "", "puts it back; without --link the port has a new name",
     [](TSession& session, std::istringstream&) {
         const bool isThere = session.line.Plug();
         std::cout << "port " << session.line.Port() << std::endl;
         return isThere;
     }},
    {"save", "FILE", "writes the profile in the instrument's memory",
     [](TSession& session, std::istringstream& arguments) {
         std::string path;
         std::getline(arguments >> std::ws, path);
         std::ofstream file(path, std::ios::binary);
         file << session.instrument.StoredProfile() << std::flush;
         return file.good();
     }},
};

static void PrintHelp() {
    std::cout << "A simulated spectrometer on a serial port.\n\nOptions:\n";
    for (const TOption& option : OPTIONS)
        std::cout << "  " << option.name << " " << option.argument << "\n      " << option.help << "\n";
    std::cout << "\nWhile it runs, lines on the standard input:\n";
    for (const TControl& control : CONTROLS)
        std::cout << "  " << control.name << " " << control.arguments << "\n      " << control.help << "\n";
    std::cout << "\nModels:\n";
    for (const TModel& model : Models())
        std::cout << "  " << model.name << ": " << model.text << "\n";
    std::cout << "\nSamples: " << SampleNames() << "\n";
}

// Every line is answered with "ok" or a reason, for programs that steer the simulator.
static void Control(TSession& session, const std::string& text) {
    std::istringstream arguments(text);
    std::string name;
    if (!(arguments >> name))
        return;
    for (const TControl& control : CONTROLS) {
        if (name != control.name)
            continue;
        if (control.run(session, arguments))
            std::cout << "ok" << std::endl;
        else
            std::cout << "Usage: " << control.name << " " << control.arguments << std::endl;
        return;
    }
    std::cout << "Unknown. There are:";
    for (const TControl& control : CONTROLS)
        std::cout << " " << control.name;
    std::cout << std::endl;
}

// ms. What hours with the tube on have counted must not keep the next command waiting.
constexpr int LONGEST_STEP = 500;

static volatile std::sig_atomic_t s_isEnded = 0;

static void Run(TSession& session, double speed) {
    std::string input;
    // Steered by another program, the simulator ends with it; started in the background, it has no input to heed.
    struct stat kind {};
    const bool isSteered = fstat(STDIN_FILENO, &kind) == 0 && !S_ISCHR(kind.st_mode) && !S_ISREG(kind.st_mode);
    bool hasInput = true;
    auto last = CLine::TClock::now();
    while (!s_isEnded) {
        pollfd files[] = {{session.line.File(), POLLIN, 0}, {hasInput ? STDIN_FILENO : -1, POLLIN, 0}};
        const int due = session.line.SendDue();
        poll(files, 2, due < 0 ? LONGEST_STEP : std::min(due, LONGEST_STEP));

        const auto now = CLine::TClock::now();
        session.instrument.Advance(std::chrono::duration<double>(now - last).count() * speed);
        last = now;

        if (files[0].revents)
            session.line.Receive([&](const TRequest& request) { return session.instrument.Answer(request); });
        if (files[1].revents) {
            char bytes[512];
            const ssize_t count = read(STDIN_FILENO, bytes, sizeof(bytes));
            hasInput = count > 0;
            if (!hasInput && isSteered)
                return;
            input.append(bytes, std::max<ssize_t>(count, 0));
            for (size_t end; (end = input.find('\n')) != std::string::npos; input.erase(0, end + 1))
                Control(session, input.substr(0, end));
        }
    }
}

static int Fail(const std::string& text) {
    std::cerr << text << std::endl;
    return 1;
}

int main(int argc, char** argv) {
    std::map<std::string, std::string> options{
        {"--model", "desktop"}, {"--rate", "115200"}, {"--refusals", "told"}, {"--speed", "1"}};
    for (int i = 1; i < argc; i += 2) {
        const bool isKnown = std::any_of(std::begin(OPTIONS), std::end(OPTIONS), [&](const TOption& option) {
            return option.name == std::string_view(argv[i]);
        });
        if (!isKnown || i + 1 == argc) {
            PrintHelp();
            return std::string_view(argv[i]) == "--help" ? 0 : 1;
        }
        options[argv[i]] = argv[i + 1];
    }

    const std::span<const TModel> models = Models();
    const auto model =
        std::find_if(models.begin(), models.end(), [&](const TModel& row) { return row.name == options["--model"]; });
    if (model == models.end())
        return Fail("No such model: " + options["--model"]);

    CProfile profile = MakeProfile(*model);
    if (options.contains("--profile")) {
        std::ifstream file(options["--profile"], std::ios::binary);
        const std::string bytes{std::istreambuf_iterator<char>(file), {}};
        if (bytes.size() > MAX_PROFILE || !profile.Unpack(bytes))
            return Fail("No instrument profile: " + options["--profile"]);
    }
    CInstrument instrument(*model, profile);
    if (options.contains("--sample") && !PlaceSample(instrument, options["--sample"]))
        return Fail("No such sample: " + options["--sample"] + ". There are: " + SampleNames());

    const int rate = std::atoi(options["--rate"].c_str());
    const double speed = std::atof(options["--speed"].c_str());
    if ((rate != 115200 && rate != 921600) || !(speed > 0))
        return Fail("Not possible: --rate " + options["--rate"] + " --speed " + options["--speed"]);
    if (options["--refusals"] != "told" && options["--refusals"] != "silent")
        return Fail("Not possible: --refusals " + options["--refusals"]);
    CLine line(options["--link"], rate, options["--refusals"] == "told", options["--log"]);
    if (!line.Plug())
        return Fail("No port can be made" + (options["--link"].empty() ? "." : " as " + options["--link"] + "."));
    std::cout << "port " << line.Port() << "\nStart the program with WYV_INSTRUMENT_PORT=" << line.Port() << std::endl;

    for (const int number : {SIGINT, SIGTERM})
        std::signal(number, [](int) { s_isEnded = 1; });
    TSession session{instrument, line};
    Run(session, speed);
}
