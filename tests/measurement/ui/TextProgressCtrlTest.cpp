#include "acquisition/ui/TextProgressCtrl.h"

#include <gtest/gtest.h>

TEST(TextProgressCtrl, FillsItsShareAndNamesItInWholePerCent) {
    CTextProgressCtrl bar;
    bar.resize(200, 20);
    bar.SetPos(37);
    EXPECT_EQ(bar.ShownText().toStdString(), "37%");
    const QImage picture = bar.grab().toImage();
    EXPECT_EQ(picture.pixelColor(73, 1), QColor(128, 0, 0));
    EXPECT_EQ(picture.pixelColor(74, 1), QColor(Qt::white));

    bar.SetPos(INT32_MAX);
    EXPECT_EQ(bar.ShownText().toStdString(), "100%");
}
