#pragma once

#include <cstdlib>
#include <filesystem>
#include <functional>
#include <string>

// A row of the table: what users wait for, and the work itself. Set-up belongs outside `work`, in `prepare`, which
// runs once before the first round.
struct TBenchRow {
    std::string name;
    std::function<void()> prepare;
    std::function<void()> work;
};

// Registers a row from a static object of a bench file.
struct CBenchRow {
    CBenchRow(std::string name, std::function<void()> prepare, std::function<void()> work);
};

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
