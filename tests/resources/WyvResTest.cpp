#include "resources/WyvRes.h"

#include <gtest/gtest.h>

TEST(WyvRes, NoNumberStandsInTwoTables) {
    EXPECT_FALSE(WyvRes().HasDuplicates());
}
