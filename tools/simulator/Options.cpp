#include "Options.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <iterator>

namespace simulator {

struct TOption {
    const char* name;
    const char* argument;
    const char* help;
    bool (*take)(TOptions& options, const std::string& value);
};

static bool TakeModel(TOptions& options, const std::string& name) {
    const auto model = std::ranges::find(Models(), name, &TModel::name);
    if (model != Models().end())
        options.model = *model;
    return model != Models().end();
}

static bool TakeProfile(TOptions& options, const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(file), {}};
    return bytes.size() <= MAX_PROFILE && options.profile.Unpack(bytes);
}

static bool TakeChoice(bool& choice, const std::string& value, const char* yes, const char* no) {
    choice = value == yes;
    return choice || value == no;
}

static bool AddControl(TOptions& options, const std::string& line) {
    options.controls.push_back(line);
    return true;
}

using O = TOptions&;
using V = const std::string&;

constexpr TOption OPTIONS[] = {
    {"--model", "NAME", "the kind of instrument, see below", TakeModel},
    {"--firmware", "1..5", "the version of the pulse-processor settings; the programs do not know 5",
     [](O o, V v) {
         o.firmware = std::atoi(v.c_str());
         return o.firmware >= 1 && o.firmware <= 5;
     }},
    {"--values", "COUNT", "how many test values it describes, 10 to 62",
     [](O o, V v) { return AddControl(o, "values " + v); }},
    {"--sample", "SAMPLE", "a name, or a composition like \"Fe 68 Cr 18 Ni 14\"",
     [](O o, V v) { return AddControl(o, "sample " + v); }},
    {"--profile", "FILE", "the instrument's description; it says which filters there are", TakeProfile},
    {"--memory", "empty|damaged", "what it holds in place of that description",
     [](O o, V v) { return AddControl(o, "memory " + v); }},
    {"--drift", "\"GAIN [OFFSET]\"", "peaks lie at energy x GAIN + OFFSET keV, like \"1.003 -0.02\"",
     [](O o, V v) { return AddControl(o, "drift " + v); }},
    {"--link", "PATH", "names the port, whatever its number is",
     [](O o, V v) {
         o.link = v;
         return true;
     }},
    {"--rate", "NUMBER", "bits per second, 115200 (the default) or 921600",
     [](O o, V v) {
         o.rate = std::atoi(v.c_str());
         return o.rate == 115200 || o.rate == 921600;
     }},
    {"--line", "timed|instant", "whether frames take as long as at that rate: over a second for a spectrum at 115200",
     [](O o, V v) { return TakeChoice(o.isLineTimed, v, "timed", "instant"); }},
    {"--refusals", "told|silent", "whether commands it does not know or cannot follow get an answer",
     [](O o, V v) { return TakeChoice(o.tellsRefusals, v, "told", "silent"); }},
    {"--speed", "FACTOR", "lets the instrument's time pass faster",
     [](O o, V v) {
         o.speed = std::atof(v.c_str());
         return o.speed > 0;
     }},
    {"--log", "FILE", "keeps every frame",
     [](O o, V v) {
         o.log = v;
         return true;
     }},
};

std::optional<TOptions> ParseOptions(const std::vector<std::string>& words, std::string& problem) {
    TOptions options;
    for (size_t i = 0; i < words.size(); i += 2) {
        const auto option = std::ranges::find(OPTIONS, words[i], &TOption::name);
        if (option == std::end(OPTIONS))
            problem = "No such option: " + words[i];
        else if (i + 1 == words.size() || !option->take(options, words[i + 1]))
            problem = "Usage: " + words[i] + " " + option->argument + "\n    " + option->help;
        else
            continue;
        return std::nullopt;
    }
    options.model.firmware = options.firmware.value_or(options.model.firmware);
    if (options.profile.IsEmpty())
        options.profile = MakeProfile(options.model);
    return options;
}

std::string OptionsHelp() {
    std::string help;
    for (const TOption& option : OPTIONS)
        help += std::string("  ") + option.name + " " + option.argument + "\n      " + option.help + "\n";
    return help;
}

} // namespace simulator
