#include "Bench.h"

#include "support/TestProcess.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <string_view>
#include <vector>

static std::vector<TBenchRow>& Rows() {
    static std::vector<TBenchRow> rows;
    return rows;
}

CBenchRow::CBenchRow(std::string name, std::function<void()> prepare, std::function<void()> work,
                     std::function<void()> beforeEach) {
    Rows().push_back({std::move(name), std::move(prepare), std::move(work), std::move(beforeEach)});
}

std::vector<std::shared_ptr<void>>& SharedObjects() {
    static std::vector<std::shared_ptr<void>> objects;
    return objects;
}

static double MillisecondsOf(const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// Prints the median and the best time of each row whose name contains the argument; all without one.
int main(int argc, char** argv) {
    const CTestProcess process(argc, argv);
    const std::string_view wanted = argc > 1 ? argv[1] : "";

    std::sort(Rows().begin(), Rows().end(), [](const TBenchRow& a, const TBenchRow& b) { return a.name < b.name; });
    for (const TBenchRow& row : Rows()) {
        if (row.name.find(wanted) == std::string::npos)
            continue;
        if (row.prepare)
            row.prepare();
        std::vector<double> times;
        double total = 0;
        while (times.size() < 3 || (total < 1000 && times.size() < 1000)) {
            total += row.beforeEach ? MillisecondsOf(row.beforeEach) : 0;
            times.push_back(MillisecondsOf(row.work));
            total += times.back();
        }
        std::sort(times.begin(), times.end());
        std::printf("| %-64s | %10.3f | %10.3f |\n", row.name.c_str(), times[times.size() / 2], times.front());
        std::fflush(stdout);
    }
    while (!SharedObjects().empty())
        SharedObjects().pop_back();
}
