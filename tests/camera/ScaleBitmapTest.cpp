#include "camera/ScaleBitmap.h"

#include <gtest/gtest.h>

TEST(ScaleBitmap, WeighsFourPixelsEachWay) {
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
