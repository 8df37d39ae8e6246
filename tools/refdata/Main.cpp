#include "platform/Files.h"
#include "refdata/ReferenceDatabase.h"

#include <cstdio>

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fprintf(stderr, "make_reference_data ELEMENTS.CSV FILE\n");
        return 2;
    }
    const TResult<std::string> elements = ReadWholeFile(argv[1]);
    const TStatus status = elements ? MakeReferenceDatabase(argv[2], *elements) : elements.Error();
    if (!status)
        std::fprintf(stderr, "%s\n", status.Error().text.c_str());
    return status ? 0 : 1;
}
