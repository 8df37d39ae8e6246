#include "support/TestRoutine.h"

#include "common/Paths.h"

#include <QPixmapCache>

#include <malloc.h>

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
extern "C" size_t __sanitizer_get_current_allocated_bytes();
static ptrdiff_t HeapBytes() {
    return static_cast<ptrdiff_t>(__sanitizer_get_current_allocated_bytes());
}
#else
static ptrdiff_t HeapBytes() {
    const struct mallinfo2 heap = mallinfo2();
    return static_cast<ptrdiff_t>(heap.uordblks + heap.hblkhd);
}
#endif

// What the process holds. The leak sanitizer does not see what piles up in a list that is freed at the end.
struct THeld {
    ptrdiff_t bytes;
    ptrdiff_t files;
    ptrdiff_t widgets;
};

static THeld Held() {
    return {HeapBytes(), std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}),
            QApplication::allWidgets().size()};
}

class Endurance : public testing::Test {
  protected:
    static constexpr ptrdiff_t NOISE_BYTES = 100'000; // about 200 bytes for each of 500 measurements

    void SetUp() override {
        QPixmapCache::setCacheLimit(0); // it grows with every new title bar, until Qt sweeps it
        ASSERT_TRUE(routine.Start());
    }

    static void ExpectNoGrowth(const THeld& before) {
        const THeld after = Held();
        EXPECT_LT(after.bytes - before.bytes, NOISE_BYTES);
        EXPECT_LE(after.files, before.files); // idle threads of Qt end after a while, and close theirs
        EXPECT_EQ(after.widgets, before.widgets);
    }
    ptrdiff_t LoggedResults() const { return std::ranges::count(*ReadWholeFile(routine.LogFile()), '\n') - 1; }

    CTestRoutine routine;
};

TEST_F(Endurance, SingleMeasurementsLeaveNothingBehind) {
    constexpr int FIRST_ONES = 20; // they fill the caches of fonts
    constexpr int MEASUREMENTS = 500;
    for (int i = 0; i < FIRST_ONES; i++)
        ASSERT_TRUE(routine.MeasureSingle());
    const THeld before = Held();
    for (int i = FIRST_ONES; i < MEASUREMENTS; i++)
        ASSERT_TRUE(routine.MeasureSingle()) << i;
    ExpectNoGrowth(before);
    EXPECT_EQ(LoggedResults(), MEASUREMENTS);
}

// A list keeps its results for the report at its end.
TEST_F(Endurance, AListGivesBackWhatItHeldWhenTheNextMeasurementBegins) {
    const auto measureListAndOneMore = [this](int samples) {
        ASSERT_TRUE(routine.BeginList(samples));
        for (int i = 0; i < samples; i++)
            ASSERT_TRUE(routine.MeasureNextOfList()) << i;
        ASSERT_TRUE(routine.MeasureSingle());
    };
    constexpr int SHORT = 2;
    constexpr int LONG = 60;
    measureListAndOneMore(SHORT);
    const THeld before = Held();
    measureListAndOneMore(LONG);
    ExpectNoGrowth(before);
    EXPECT_EQ(LoggedResults(), SHORT + 1 + LONG + 1);
    EXPECT_EQ(std::ssize(ListFiles(routine.ListFolder(), "*.wyv")), SHORT + LONG);
}
