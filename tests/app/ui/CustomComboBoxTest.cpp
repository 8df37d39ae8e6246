#include "app/ui/CustomComboBox.h"

#include <gtest/gtest.h>

TEST(CustomComboBox, ShowsABoldEntryWithoutGrowing) {
    CCustomComboBox box;
    box.setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    box.AddItem("Steel", false);
    box.resize(200, box.sizeHint().height());
    const QSize size = box.sizeHint();
    const QImage plain = box.grab().toImage();
    box.SetItemBold("Steel", true);
    EXPECT_NE(box.grab().toImage(), plain);
    EXPECT_EQ(box.sizeHint(), size);
    box.SetItemBold("Steel", false);
    EXPECT_EQ(box.grab().toImage(), plain);
}
