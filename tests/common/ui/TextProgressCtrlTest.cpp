#include "common/ui/TextProgressCtrl.h"

#include <gtest/gtest.h>

TEST(TextProgressCtrl, FillsItsShareAndNamesItInWholePerCent) {
    CTextProgressCtrl bar;
    bar.resize(200, 20);
    bar.SetRange(-100, 900);
    EXPECT_EQ(bar.SetPos(279), 0);
    EXPECT_EQ(bar.ShownText().toStdString(), "37%");
    const QImage picture = bar.grab().toImage();
    EXPECT_EQ(picture.pixelColor(74, 1), QColor(128, 0, 0));
    EXPECT_EQ(picture.pixelColor(75, 1), QColor(Qt::white));

    bar.SetPos(INT32_MAX);
    EXPECT_EQ(bar.ShownText().toStdString(), "100%");
    bar.SetText("12 s");
    EXPECT_EQ(bar.ShownText().toStdString(), "12 s");

    bar.SetRange(5, 5);
    EXPECT_EQ(bar.grab().toImage().pixelColor(74, 1), bar.palette().color(QPalette::Window));
}
