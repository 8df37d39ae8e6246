#include "Bench.h"

#include "support/TestRoutine.h"

// The simulated instrument takes no real time here, so these rows show all that the program itself does for a sample:
// start, counts, stop, analysis, report, log and files. They run in the order of their names, in one run of the
// program.

static constexpr int LONG_DAY = 500;             // measurements
static constexpr int LIST_LENGTH = 3 * LONG_DAY; // so long that the rows never come to its end

static CTestRoutine& Routine() {
    return Shared<CTestRoutine>();
}

static void Prepare() {
    static const bool isStarted = Routine().Start();
    Need(isStarted);
}

static void MeasureSingle() {
    Need(Routine().MeasureSingle());
}

static void BeginList() {
    Prepare();
    Need(Routine().Program().Modules().measurement.IsSeriesRunning() || Routine().BeginList(LIST_LENGTH));
}

static void MeasureNextOfList() {
    Need(Routine().MeasureNextOfList());
}

static std::function<void()> AfterLongDay(void (*prepare)(), void (*measure)()) {
    return [=] {
        prepare();
        for (int i = 0; i < LONG_DAY; i++)
            measure();
    };
}

static const CBenchRow first("app: one measurement, from Start to the log", Prepare, MeasureSingle);
static const CBenchRow last("app: one measurement, the same after 500 others", AfterLongDay(Prepare, MeasureSingle),
                            MeasureSingle);
static const CBenchRow firstOfList("app: sample of a list, from Start to its file", BeginList, MeasureNextOfList);
static const CBenchRow lastOfList("app: sample of a list, the same after 500 others",
                                  AfterLongDay(BeginList, MeasureNextOfList), MeasureNextOfList);
