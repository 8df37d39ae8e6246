#pragma once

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
