#include "platform/Files.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <regex>
#include <sstream>

namespace fs = std::filesystem;

static const fs::path Source = fs::path(WYV_SOURCE_DIR) / "src";

// The rooms from the lowest up, as the build knows them.
static std::vector<std::string> RoomsInOrder() {
    const std::string build = *ReadWholeFile(Source / "CMakeLists.txt");
    std::smatch found;
    std::regex_search(build, found, std::regex("set\\(ROOMS ([^)]*)\\)"));
    std::istringstream names(found[1]);
    return {std::istream_iterator<std::string>(names), {}};
}

// Nothing includes upwards, and no ground floor a window. Rooms above the order may use all of it.
TEST(Rooms, IncludeOnlyWhatLiesBelow) {
    const std::vector<std::string> order = RoomsInOrder();
    ASSERT_GT(order.size(), 5u);
    // Rooms beside the order, and the highest room that each may use.
    const std::map<std::string, std::string> beside = {
        {"cmdlib", "platform"}, {"resources", "platform"}, {"editor-resources", "platform"}, {"editor", "alloys"}};
    const auto heightOf = [&order](const std::string& room) { return std::ranges::find(order, room) - order.begin(); };

    const std::regex include("#include \"([a-z-]+)/(ui/)?[^\"]*\"");
    int seen = 0;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(Source)) {
        const fs::path file = entry.path().lexically_relative(Source);
        if (file.extension() != ".h" && file.extension() != ".cpp")
            continue;
        const std::string room = *file.begin();
        const bool isWindow = *std::next(file.begin()) == "ui";
        const auto highest = heightOf(beside.contains(room) ? beside.at(room) : room);
        const std::string text = *ReadWholeFile(entry.path());
        for (std::sregex_iterator found(text.begin(), text.end(), include), end; found != end; ++found, ++seen) {
            const std::string other = (*found)[1];
            const bool below = other == room || other == room + "-resources" || heightOf(other) <= highest;
            EXPECT_TRUE(below && (isWindow || !(*found)[2].matched)) << file << ": " << found->str();
        }
    }
    EXPECT_GT(seen, 50);
}
