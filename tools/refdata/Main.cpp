#include "platform/Files.h"
#include "refdata/ReferenceDatabase.h"

#include <cstdio>

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fprintf(stderr, "make_reference_data TABLE FOLDER\n");
        return 2;
    }
    const TResult<std::string> elements = ReadWholeFile(argv[1]);
    const std::filesystem::path file = std::filesystem::path(argv[2]) / "Default.mdb";
    const TStatus status = elements ? MakeReferenceDatabase(file, *elements) : elements.Error();
    if (!status)
        std::fprintf(stderr, "%s\n", status.Error().text.c_str());
    return status ? 0 : 1;
}
