#pragma once

#include <cstdlib>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

// A row of the table: what users wait for, and the work itself. Set-up belongs outside `work`, in `prepare`, which
// runs once before the first round, or in `beforeEach`, for work that uses up what was set up.
struct TBenchRow {
    std::string name;
    std::function<void()> prepare;
    std::function<void()> work;
    std::function<void()> beforeEach;
};

// Registers a row from a static object of a bench file.
struct CBenchRow {
    CBenchRow(std::string name, std::function<void()> prepare, std::function<void()> work,
              std::function<void()> beforeEach = {});
};

std::vector<std::shared_ptr<void>>& SharedObjects();

// The one object of this type that the rows of a file share, like a CTestApplication. It is made at the first call, and
// goes after the last row, before those that were made earlier.
template<class T, class... TArguments>
T& Shared(TArguments&&... arguments) {
    static T& object = [&]() -> T& {
        const auto made = std::make_shared<T>(std::forward<TArguments>(arguments)...);
        SharedObjects().push_back(made);
        return *made;
    }();
    return object;
}

// Ends the program when the work does not do what is measured.
inline void Need(bool success) {
    if (!success)
        std::abort();
}

// The place of a temporary file that goes away with the program.
struct CBenchFile {
    explicit CBenchFile(const char* name) : path(std::filesystem::temp_directory_path() / name) {}
    ~CBenchFile() {
        std::error_code ignored;
        std::filesystem::remove(path, ignored);
    }
    CBenchFile(const CBenchFile&) = delete;
    CBenchFile& operator=(const CBenchFile&) = delete;

    const std::filesystem::path path;
};
