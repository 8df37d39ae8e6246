#include "profile/DefaultInstrument.h"

#include <cstdio>

int main(int argc, char** argv) {
    if (argc != 2) {
        std::fprintf(stderr, "make_default_profile FILE\n");
        return 2;
    }
    const TStatus status = SaveHardwareProfileFile(argv[1], MakeDefaultInstrument());
    if (!status)
        std::fprintf(stderr, "%s: %s\n", argv[1], status.Error().text.c_str());
    return status ? 0 : 1;
}
