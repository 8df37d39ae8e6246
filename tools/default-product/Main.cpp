#include "default-product/DefaultProduct.h"
#include "platform/Files.h"
#include "products/ProductFile.h"

#include <cstdio>

int main(int argc, char** argv) {
    if (argc != 2) {
        std::fprintf(stderr, "make_default_product FOLDER\n");
        return 2;
    }
    const std::filesystem::path folder = argv[1];
    const TResult<std::string> file = WriteProduct(MakeDefaultProduct(CPlainWorkplace()), folder);
    const TStatus status = file ? ReplaceWholeFile(folder / "Default.defprd", *file) : file.Error();
    if (!status)
        std::fprintf(stderr, "%s\n", status.Error().text.c_str());
    return status ? 0 : 1;
}
