#include "products/ProductFile.h"
#include "platform/Resources.h"
#include "products/ProductImage.h"
#include "products/ProductVersions.h"
#include "products/TestWorkplace.h"
#include "resources/WyvRes.h"

#include <gtest/gtest.h>

using TImage = CProductImage;

class ProductFileTest : public testing::Test {
  protected:
    ProductFileTest() { SetCurrentResources(WyvRes()); }

    EProductRead Read(std::string_view file) { return ReadProduct(product, file, paths); }

    const TProductPaths paths{"/data/Products", "/data/DB/Default.mdb"};
    CTestWorkplace workplace;
    CProduct product{"Brass", workplace};
};

class EveryVersion : public ProductFileTest, public testing::WithParamInterface<int32_t> {};

// What stands before the product's settings, which name the program that wrote them.
static std::string_view WithoutSettings(const std::string& file) {
    return std::string_view(file).substr(0, file.find("[PRODUCT-REGISTRY]"));
}

TEST_P(EveryVersion, IsReadAndWrittenBackInTodaysForm) {
    const int32_t version = GetParam();
    ASSERT_EQ(Read(TImage(version, version).bytes), EProductRead::Read);
    const TResult<std::string> written = WriteProduct(product, paths.folder);
    ASSERT_TRUE(written);
    const std::string image = TImage(TImage::TODAY, version).bytes;
    const std::string_view expected = WithoutSettings(image);
    const auto [difference, ignored] =
        std::mismatch(expected.begin(), expected.end(), written->begin(), written->end());
    EXPECT_EQ(difference - expected.begin(), expected.size()) << "first difference";
    EXPECT_EQ(WithoutSettings(*written).size(), expected.size());
}

INSTANTIATE_TEST_SUITE_P(ProductFileTest, EveryVersion,
                         testing::Values(10, 11, 12, 14, 15, 16, 18, 19, 20, 263, 276, 286, TImage::TODAY),
                         testing::PrintToStringParamName());
