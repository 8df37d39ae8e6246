#include "support/TestDesktop.h"
#include "support/TestProcess.h"

#include <gtest/gtest.h>

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    const CTestProcess process(argc, argv);
    const CTestDesktop desktop; // no test opens anything on the real one
    return RUN_ALL_TESTS();
}
