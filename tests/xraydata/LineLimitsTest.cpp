#include "xraydata/LineLimits.h"
#include "ReferenceDatabaseTest.h"

#include <gtest/gtest.h>

TEST(LineLimits, LieBelowTheSeparationEnergy) {
    CDatabase database = OpenReferenceDatabase();
    const struct {
        double separation;
        const char* change;
        int32_t lastK;
        int32_t lastL;
        int32_t boundary;
    } cases[] = {{4.5, "", 20, 50, 49},
                 {6.4038f, "", 20, 50, 49}, // the line at the very border does not count
                 {6.5, "", 26, 50, 49},
                 {3, "", 0, 0, 49},
                 {4.5, "UPDATE [Chemical Properties] SET Klead = FALSE WHERE AtNumb = 95", 20, 50, 49},
                 {4.5, "UPDATE [Chemical Properties] SET Klead = TRUE", 20, 50, 109}};
    for (const auto& [separation, change, lastK, lastL, boundary] : cases) {
        ASSERT_TRUE(database.Execute(change));
        const TResult<TLineLimits> limits = FindLineLimits(database, separation);
        ASSERT_TRUE(limits) << limits.Error().text;
        EXPECT_TRUE(limits->Computed);
        EXPECT_EQ(limits->KA1LimitZ, lastK) << separation;
        EXPECT_EQ(limits->LA1LimitZ, lastL) << separation;
        EXPECT_EQ(limits->KLBoundaryZ, boundary) << change;
    }
}

// The elements at the borders belong to the main pass.
TEST(LineLimits, ChooseThePassOfAnElement) {
    const TLineLimits limits{true, 4.5, 21, 54, 49};
    for (const auto& [number, isLight] : {std::pair{20, true}, {21, false}, {48, false}, {49, true}, {54, false}})
        EXPECT_EQ(limits.IsLineExcitable(number), isLight) << number;
    EXPECT_FALSE(TLineLimits().IsLineExcitable(1));
}
