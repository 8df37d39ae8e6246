#pragma once

#include <string>

struct TProgramVersion {
    int major = 0;
    int minor = 0;
    int build = 0;
    int revision = 0;

    std::string Text() const; // "4.9", or "4.9.1" when there is a build number
};

// The version that this program was built as.
TProgramVersion ProgramVersion();
