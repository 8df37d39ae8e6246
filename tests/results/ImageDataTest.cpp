#include "results/ImageData.h"

#include "platform/Files.h"
#include "support/Fixture.h"

#include <gtest/gtest.h>

TEST(ImageData, IsWrittenAsItIs) {
    const CTemporaryFolder folder;
    const auto path = folder / "picture.png";
    const CImageData picture{std::string("\x89PNG\0\r\n", 7), ".png", 1, 1};
    ASSERT_TRUE(picture.WriteToFile(path));
    EXPECT_EQ(*ReadWholeFile(path), picture.bytes);

    // An empty one leaves the old file alone.
    EXPECT_FALSE(CImageData().WriteToFile(path));
    EXPECT_EQ(*ReadWholeFile(path), picture.bytes);
    EXPECT_FALSE(CImageData().WriteToFile(folder / "new.png"));
    EXPECT_FALSE(std::filesystem::exists(folder / "new.png"));
}
