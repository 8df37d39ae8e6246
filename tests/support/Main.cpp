#include "support/TestProcess.h"

#include <gtest/gtest.h>

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    const CTestProcess process(argc, argv);
    return RUN_ALL_TESTS();
}
