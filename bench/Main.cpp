#include "Bench.h"

#include "platform/ui/Application.h"

#include <QApplication>

#include <algorithm>
#include <chrono>
#include <clocale>
#include <cstdio>
#include <string_view>
#include <vector>

static std::vector<TBenchRow>& Rows() {
    static std::vector<TBenchRow> rows;
    return rows;
}

CBenchRow::CBenchRow(std::string name, std::function<void()> prepare, std::function<void()> work) {
    Rows().push_back({std::move(name), std::move(prepare), std::move(work)});
}

static double MillisecondsOf(const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// Prints the median and the best time of each row whose name contains the argument; all without one.
int main(int argc, char** argv) {
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    QApplication application(argc, argv);
    std::setlocale(LC_NUMERIC, "C");
    const CBenchFile settings("wyv-bench-program.db");
    const CResourceLibrary resources;
    const CApplication program(resources, CSettings(settings.path, "Bench")); // windows need one
    const std::string_view wanted = argc > 1 ? argv[1] : "";

    std::sort(Rows().begin(), Rows().end(), [](const TBenchRow& a, const TBenchRow& b) { return a.name < b.name; });
    std::printf("| %-64s | %10s | %10s |\n| %.64s | %.10s | %.10s |\n", "Work", "median ms", "best ms",
                "----------------------------------------------------------------", "----------", "----------");
    for (const TBenchRow& row : Rows()) {
        if (row.name.find(wanted) == std::string::npos)
            continue;
        if (row.prepare)
            row.prepare();
        std::vector<double> times;
        double total = 0;
        while (times.size() < 3 || (total < 1000 && times.size() < 1000)) {
            times.push_back(MillisecondsOf(row.work));
            total += times.back();
        }
        std::sort(times.begin(), times.end());
        std::printf("| %-64s | %10.3f | %10.3f |\n", row.name.c_str(), times[times.size() / 2], times.front());
        std::fflush(stdout);
    }
}
