#include "Controls.h"

#include <algorithm>
#include <limits>
#include <sstream>

namespace simulator {

// The rest of a control line, and what it is about.
struct TCall {
    CSimulator& simulator;
    CInstrument& instrument;
    std::istream& arguments;
    std::ostream& output;

    template<class T>
    std::optional<T> Next() {
        T value;
        return arguments >> value ? std::optional(value) : std::nullopt;
    }
    std::string Rest() {
        std::string text;
        std::getline(arguments >> std::ws, text);
        return text;
    }
    // What the next word stands for.
    template<class T>
    std::optional<T> Choice(std::initializer_list<std::pair<const char*, T>> choices) {
        const std::string word = Next<std::string>().value_or("");
        const auto found = std::ranges::find(choices, word, &std::pair<const char*, T>::first);
        return found != choices.end() ? std::optional(found->second) : std::nullopt;
    }
    // Gives the instrument a value, if there is one.
    template<class T>
    bool Set(void (CInstrument::*setter)(T), std::optional<T> value) {
        if (value)
            (instrument.*setter)(*value);
        return value.has_value();
    }
};

static bool TellState(TCall& call) {
    const CAcquisition& state = call.instrument.Acquisition();
    call.output << "tube " << (state.IsOn() ? "on" : "off") << ", shutter "
                << (state.IsShutterOpen() ? "open" : "closed") << ", set to " << state.SetVoltage() << " kV and "
                << state.SetCurrent() << " µA, live time " << state.LiveTime() << " s, ";
    const int collimator = call.instrument.Collimator();
    call.output << (call.instrument.IsBeamOnSample() ? "beam" : "no beam") << " on the sample, collimator "
                << collimator + 1 << " at drive position "
                << call.instrument.Drives()[collimator % call.instrument.Drives().size()] << "\n";
    return true;
}

static bool PlaceSample(TCall& call) {
    const TComposition sample = ParseSample(call.Rest());
    if (sample.empty())
        call.output << "There are: " << SampleNames() << ". ";
    else
        call.instrument.PlaceSample(sample);
    return !sample.empty();
}

static bool Skip(TCall& call) {
    const double seconds = call.Next<double>().value_or(-1);
    if (seconds >= 0)
        call.instrument.Advance(seconds);
    return seconds >= 0;
}

static bool Drift(TCall& call) {
    const double gain = call.Next<double>().value_or(0);
    const std::optional<double> offset = (call.arguments >> std::ws).eof() ? 0 : call.Next<double>();
    if (gain > 0 && offset)
        call.instrument.SetDrift(gain, *offset);
    return gain > 0 && offset;
}

static bool SetValueCount(TCall& call) {
    const size_t count = call.Next<size_t>().value_or(0);
    const bool isValid = count >= USUAL_OWN_VALUES && count <= MAX_OWN_VALUES;
    return call.Set(&CInstrument::SetOwnValueCount, isValid ? std::optional(count) : std::nullopt);
}

static bool Spoil(TCall& call) {
    using enum EFault;
    const std::optional<EFault> fault = call.Choice<EFault>({{"sum", Sum},
                                                             {"status", Status},
                                                             {"echo", Echo},
                                                             {"length", Length},
                                                             {"restart", Restart},
                                                             {"silence", Silence},
                                                             {"late", Late},
                                                             {"lost", Lost},
                                                             {"refused", Refused},
                                                             {"ignored", Ignored}});
    const std::string count = call.Next<std::string>().value_or("1");
    const std::string command = call.Next<std::string>().value_or("any");
    const int after = call.Next<int>().value_or(0);
    char* countEnd = nullptr;
    char* commandEnd = nullptr;
    const auto number = static_cast<int>(std::strtol(count.c_str(), &countEnd, 10));
    const auto code = static_cast<uint8_t>(std::strtol(command.c_str(), &commandEnd, 16));
    if (!fault || (*countEnd && count != "all") || (*commandEnd && command != "any"))
        return false;
    call.simulator.Disturb({*fault, count == "all" ? std::numeric_limits<int>::max() : number,
                            command == "any" ? std::nullopt : std::optional(code), after});
    return true;
}

static bool Mend(TCall& call) {
    call.simulator.EndDisturbances();
    return true;
}

static bool SwitchPower(TCall& call) {
    const std::string word = call.Rest();
    if (word == "off" || word == "cycle")
        call.simulator.SetPowered(false);
    if (word == "on" || word == "cycle")
        call.simulator.SetPowered(true);
    return word == "off" || word == "on" || word == "cycle";
}

template<bool IS_PLUGGED>
static bool Plug(TCall& call) {
    call.simulator.SetPlugged(IS_PLUGGED);
    return true;
}

static bool SpoilMemory(TCall& call) {
    const std::string stored = call.instrument.StoredProfile();
    const std::optional<size_t> kept = call.Choice<size_t>({{"empty", 0}, {"damaged", stored.size() / 2}});
    if (kept)
        call.instrument.StoreProfile(stored.substr(0, *kept));
    return kept.has_value();
}

static bool SaveProfile(TCall& call) {
    std::ofstream file(call.Rest(), std::ios::binary);
    file << call.instrument.StoredProfile() << std::flush;
    return file.good();
}

struct TControl {
    const char* name;
    const char* arguments;
    const char* help;
    bool (*run)(TCall& call);
};

constexpr TControl CONTROLS[] = {
    {"state", "", "tells the state of tube, shutter, beam, collimator and its drive", TellState},
    {"sample", "SAMPLE", "lays another sample on the instrument", PlaceSample},
    {"lid", "open|closed", "an open lid switches the tube off",
     [](TCall& c) {
         return c.Set(&CInstrument::SetLid, c.Choice<bool>({{"open", true}, {"closed", false}}));
     }},
    {"skip", "SECONDS", "lets time pass at once", Skip},
    {"drift", "GAIN [OFFSET]", "from now on peaks lie at energy x GAIN + OFFSET keV", Drift},
    {"raise", "COUNTS", "adds to every channel; the counters on the wire end at 16777215",
     [](TCall& c) { return c.Set(&CInstrument::RaiseCounts, c.Next<uint32_t>()); }},
    {"battery", "PERCENT", "2 to 10 is too weak for a measurement",
     [](TCall& c) { return c.Set(&CInstrument::SetBattery, c.Next<int>()); }},
    {"temperatures", "ready|unready", "what the instrument says of them",
     [](TCall& c) {
         return c.Set(&CInstrument::SetTemperaturesReady, c.Choice<bool>({{"ready", true}, {"unready", false}}));
     }},
    {"noise", "on|off", "whether the count rates that it reports scatter",
     [](TCall& c) {
         return c.Set(&CInstrument::SetNoise, c.Choice<bool>({{"on", true}, {"off", false}}));
     }},
    {"values", "COUNT", "how many test values it describes, 10 to 62; programs ask when they connect", SetValueCount},
    {"changer", "STATE", "a fault of the sample changer: 2, 3 or 4; 0 mends it",
     [](TCall& c) { return c.Set(&CInstrument::SetChangerFault, c.Next<int>()); }},
    {"spinner", "0|1", "1: a fault of the spinner",
     [](TCall& c) { return c.Set(&CInstrument::SetSpinnerFault, c.Next<bool>()); }},
    {"stuck", "filter|collimator|shutter|none", "that part no longer moves",
     [](TCall& c) {
         using enum EPart;
         return c.Set(
             &CInstrument::SetStuck,
             c.Choice<EPart>({{"filter", Filter}, {"collimator", Collimator}, {"shutter", Shutter}, {"none", None}}));
     }},
    {"spoil", "FAULT [COUNT|all [COMMAND|any [AFTER]]]",
     "disturbs the next requests, or those with one hexadecimal command code, once AFTER of them have passed.\n"
     "      Carried out, with a bad reply: sum, status, echo, length, restart, silence, late.\n"
     "      Not carried out: lost (no reply), refused, ignored (replied to as done).\n"
     "      \"spoil lost 1 14\" loses the next write of pulse-processor settings",
     Spoil},
    {"mend", "", "ends what \"spoil\" began", Mend},
    {"power", "off|on|cycle", "without power the instrument is silent and forgets its counts; its port stays",
     SwitchPower},
    {"unplug", "", "pulls the cable; the tube stays as it is", Plug<false>},
    {"plug", "", "puts it back; without --link the port has a new name", Plug<true>},
    {"memory", "empty|damaged", "spoils the profile in the instrument's memory", SpoilMemory},
    {"save", "FILE", "writes the profile in the instrument's memory", SaveProfile},
};

bool Control(CSimulator& simulator, const std::string& line, std::ostream& output) {
    std::istringstream arguments(line);
    TCall call{simulator, simulator.Instrument(), arguments, output};
    const auto control = std::ranges::find(CONTROLS, call.Next<std::string>().value_or(""), &TControl::name);
    if (control == std::end(CONTROLS)) {
        output << "Unknown. There are:";
        for (const TControl& known : CONTROLS)
            output << " " << known.name;
        output << "\n";
        return false;
    }
    if (control->run(call))
        return true;
    output << "Usage: " << control->name << " " << control->arguments << "\n";
    return false;
}

std::string ControlsHelp() {
    std::string help;
    for (const TControl& control : CONTROLS)
        help += std::string("  ") + control.name + " " + control.arguments + "\n      " + control.help + "\n";
    return help;
}

} // namespace simulator
