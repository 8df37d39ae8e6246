#include "platform/Files.h"

#include <gtest/gtest.h>

#include <map>
#include <regex>
#include <set>
#include <sstream>

namespace fs = std::filesystem;

static const fs::path SOURCE = fs::path(WYV_SOURCE_DIR) / "src";

// For each module of the build: itself, the modules that it names, and all that those use.
static std::map<std::string, std::set<std::string>> UsableModules() {
    const std::string build = *ReadWholeFile(SOURCE / "CMakeLists.txt");
    const std::regex declaration(R"(add_module\(([a-z-]+)(?: USES ([a-z\s-]+))?)");
    std::map<std::string, std::set<std::string>> usable;
    for (std::sregex_iterator found(build.begin(), build.end(), declaration), end; found != end; ++found) {
        std::set<std::string> modules = {(*found)[1]};
        std::istringstream names((*found)[2]);
        for (std::string name; names >> name;)
            modules.insert(usable.at(name).begin(), usable.at(name).end());
        usable[(*found)[1]] = modules;
    }
    return usable;
}

// No file includes what its module does not use, and no core a ui. The tables of `resources` take the names of their
// numbers from every module.
TEST(Modules, IncludeOnlyWhatTheyUse) {
    const auto usable = UsableModules();
    const std::regex include("#include \"([a-z-]+)/(ui/)?([^\"]*)\"");
    int seen = 0;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(SOURCE)) {
        const fs::path file = entry.path().lexically_relative(SOURCE);
        if (file.extension() != ".h" && file.extension() != ".cpp")
            continue;
        const std::string module = *file.begin();
        const bool isUi = *std::next(file.begin()) == "ui";
        std::istringstream lines(*ReadWholeFile(entry.path()));
        for (std::string line; std::getline(lines, line);) {
            std::smatch found;
            if (!line.starts_with("#include") || !std::regex_search(line, found, include))
                continue;
            seen++;
            const bool onlyNames = module == "resources" && found[3].str().ends_with("Ids.h");
            EXPECT_TRUE(onlyNames || usable.at(module).contains(found[1])) << file << ": " << line;
            EXPECT_TRUE(isUi || !found[2].matched) << file << ": " << line;
        }
    }
    EXPECT_GT(seen, 50);
}
