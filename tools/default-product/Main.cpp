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
    const CPlainWorkplace workplace;
    for (const CProduct& product : MakeInstalledProducts(workplace, folder.parent_path() / "DB/Default.mdb")) {
        const std::string name = product.GetName() + (product.IsDefaultProduct() ? ".defprd" : ".prd");
        const TResult<std::string> file = WriteProduct(product, folder);
        if (const TStatus status = file ? ReplaceWholeFile(folder / name, *file) : file.Error(); !status) {
            std::fprintf(stderr, "%s: %s\n", name.c_str(), status.Error().text.c_str());
            return 1;
        }
    }
}
