#include "Bench.h"

#include "support/TestRoutine.h"

#include "refdata/SimulatedMeasurement.h"
#include "spectrum/SpectrumFile.h"

#include <chrono>
#include <thread>

#include <sys/syscall.h>

// The simulated instrument takes no real time here, so these rows show all that the program itself does for a sample:
// start, counts, stop, analysis, report, log and files. They run in the order of their names, in one run of the
// program.

static constexpr int LONG_DAY = 500;             // measurements
static constexpr int LIST_LENGTH = 3 * LONG_DAY; // so long that the rows never come to its end

// How much longer each flush takes than on this disk. These two stand before those of the system.
static std::chrono::milliseconds slowness{0};

extern "C" int fsync(int file) {
    std::this_thread::sleep_for(slowness);
    return static_cast<int>(syscall(SYS_fsync, file));
}

extern "C" int fdatasync(int file) {
    std::this_thread::sleep_for(slowness);
    return static_cast<int>(syscall(SYS_fdatasync, file));
}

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
static const CBenchRow onSlowDisk("app: one measurement, with 50 ms for each flush of the disk", Prepare, [] {
    slowness = std::chrono::milliseconds(50);
    MeasureSingle();
    slowness = {};
});

static const std::vector<std::filesystem::path>& ManyFiles() {
    static std::vector<std::filesystem::path> files;
    for (int number = 1; files.size() < 400; ++number)
        files.push_back(DataRoot() / ("Many " + std::to_string(number) + ".wyv"));
    return files;
}

static const CBenchRow manyOpened(
    "app: spectra, 400 opened at once",
    [] {
        Prepare();
        const TSpectrum steel = SimulateMeasurement(UsualTubeSetting(), "steel");
        for (const std::filesystem::path& file : ManyFiles())
            Need(SaveSpectrumFile(file, steel).IsOk());
    },
    [] {
        Routine().Program().Modules().spectra.Open(ManyFiles());
        Routine().Program().Idle();
    },
    [] { Need(Routine().Program().Modules().spectra.CloseAll(false)); });
static const CBenchRow firstOfList("app: sample of a list, from Start to its file", BeginList, MeasureNextOfList);
static const CBenchRow lastOfList("app: sample of a list, the same after 500 others",
                                  AfterLongDay(BeginList, MeasureNextOfList), MeasureNextOfList);
