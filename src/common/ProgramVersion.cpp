#include "common/ProgramVersion.h"

#include <cstdio>

std::string TProgramVersion::Text() const {
    const std::string text = std::to_string(major) + "." + std::to_string(minor);
    return build == 0 ? text : text + "." + std::to_string(build);
}

TProgramVersion ProgramVersion() {
    TProgramVersion version;
    std::sscanf(WYV_VERSION, "%d.%d.%d.%d", &version.major, &version.minor, &version.build, &version.revision);
    return version;
}
