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

TEST(Images, ScalingWeighsFourPixelsEachWay) {
    QImage grey(8, 8, QImage::Format_RGB32);
    grey.fill(qRgb(128, 255, 0));
    EXPECT_EQ(ScaleBitmap(grey, 8, 8), grey);
    EXPECT_EQ(ScaleBitmap(grey, 0, 0).size(), QSize(1, 1));
    EXPECT_TRUE(ScaleBitmap({}, 5, 5).isNull());

    // Whole pixels lose a little, pixels half-way between do not.
    const QImage doubled = ScaleBitmap(grey, 16, 16);
    EXPECT_EQ(doubled.pixel(4, 4), qRgb(126, 252, 0));
    EXPECT_EQ(doubled.pixel(5, 5), qRgb(128, 255, 0));
    EXPECT_EQ(doubled.pixel(0, 0), doubled.pixel(4, 4)); // the edge is not darker
    EXPECT_EQ(doubled.pixel(15, 15), doubled.pixel(5, 5));

    // Four white pixels, then four black ones: the middle pixel stands for the missing rows, so of the white neighbour
    // the black pixel gets 42 / 256 by 170 / 256 only.
    QImage edge(8, 1, QImage::Format_RGB32);
    edge.fill(Qt::white);
    for (int x = 4; x < 8; x++)
        edge.setPixel(x, 0, qRgb(0, 0, 0));
    const QImage halved = ScaleBitmap(edge, 4, 2);
    EXPECT_EQ(halved.pixel(1, 0), qRgb(252, 252, 252));
    EXPECT_EQ(halved.pixel(2, 0), qRgb(27, 27, 27));
    EXPECT_EQ(halved.pixel(3, 0), qRgb(0, 0, 0));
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
