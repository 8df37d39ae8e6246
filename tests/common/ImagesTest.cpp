#include "common/Images.h"

#include <QBuffer>
#include <gtest/gtest.h>

// A picture file, white but for a red right half.
static std::string MakeFile(int width, int height, const char* format) {
    QImage image(width, height, QImage::Format_RGB32);
    image.fill(Qt::white);
    for (int y = 0; y < height; y++)
        for (int x = width / 2; x < width; x++)
            image.setPixel(x, y, qRgb(255, 0, 0));
    QBuffer buffer;
    buffer.open(QBuffer::WriteOnly);
    EXPECT_TRUE(image.save(&buffer, format));
    return buffer.data().toStdString();
}

TEST(Images, AreEncodedInEachFormat) {
    const std::string file = MakeFile(200, 100, "png");
    for (const char* format : {"jpg", "bmp", "png"}) {
        const auto encoded = ConvertImageEncoding(file, format);
        ASSERT_TRUE(encoded) << format;
        const QImage image = QImage::fromData(QByteArray::fromStdString(*encoded), format);
        EXPECT_EQ(image.size(), QSize(200, 100)) << format;
        EXPECT_GT(qGreen(image.pixel(5, 5)), 240) << format;
        EXPECT_LT(qGreen(image.pixel(195, 5)), 15) << format;
    }
    EXPECT_EQ(ConvertImageEncoding(file, "bmp")->at(28), 24); // bits of a pixel
    EXPECT_LT(EncodeImage(ImageFromFile(file), "jpg", 10)->size(),
              EncodeImage(ImageFromFile(file), "jpg", 100)->size());
    EXPECT_FALSE(ConvertImageEncoding(file, "text"));
    EXPECT_FALSE(ConvertImageEncoding("no picture", "bmp"));
}

TEST(Images, FitsOrFillsABox) {
    const std::string file = MakeFile(400, 300, "bmp");
    const QImage inside = ImageFromFile(file, {100, 100});
    EXPECT_EQ(inside.size(), QSize(100, 100));
    EXPECT_EQ(inside.pixel(10, 12), qRgb(0, 0, 0));
    EXPECT_EQ(inside.pixel(10, 13), qRgb(255, 255, 255));
    EXPECT_EQ(inside.pixel(10, 87), qRgb(255, 255, 255));
    EXPECT_EQ(inside.pixel(10, 88), qRgb(0, 0, 0));

    const QImage filled = ImageFromFile(file, {100, 100}, EImageFit::Fill);
    EXPECT_EQ(filled.pixel(0, 0), qRgb(255, 255, 255));
    EXPECT_EQ(filled.pixel(99, 99), qRgb(255, 0, 0));
    // Scaled as a whole it would take 240 GB.
    const QImage thin = ImageFromFile(MakeFile(60000, 1, "bmp"), {1000, 1000}, EImageFit::Fill);
    EXPECT_NE(thin.pixel(500, 500), qRgb(0, 0, 0));
    EXPECT_EQ(ImageFromFile(file).size(), QSize(400, 300));
    EXPECT_TRUE(ImageFromFile("no picture", {100, 100}).isNull());
}
