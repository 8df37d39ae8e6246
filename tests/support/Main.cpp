#include "support/TestDesktop.h"
#include "support/TestProcess.h"

#include <gtest/gtest.h>

// Fontconfig holds the parts of its patterns by offsets, which the leak sanitizer cannot follow. It takes them for lost
// once a text has needed another font, as one in Chinese does. D-Bus, which Qt asks for the desktop on a real display,
// keeps a text for good.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig.so\nleak:libdbus-1.so\n";
}

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    const CTestProcess process(argc, argv);
    const CTestDesktop desktop; // no test opens anything on the real one
    return RUN_ALL_TESTS();
}
