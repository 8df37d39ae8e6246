#include "profile/DefaultInstrument.h"

#include <cstdio>

int main(int argc, char** argv) {
    if (argc != 2) {
        std::fprintf(stderr, "make_default_profile FOLDER\n");
        return 2;
    }
    const std::filesystem::path folder = argv[1];
    const TStatus status = SaveHardwareProfileFile(folder / "Default.spraxprofile", MakeDefaultInstrument());
    if (!status)
        std::fprintf(stderr, "%s\n", status.Error().text.c_str());
    return status ? 0 : 1;
}
