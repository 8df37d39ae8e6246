#include "periodic/ui/ElBut.h"

#include <QTest>
#include <gtest/gtest.h>

#include <set>

TEST(ElBut, ClicksMakeCurrentAndSelect) {
    struct TTable : CElButtonHandler {
        int current = 0;
        std::set<int> selected;

        bool IsCurrentElement(int z) const override { return z == current; }
        bool IsChosenElement(int z) const override { return z == current; }
        void SetCurrentElement(int z) override { current = z; }
        bool IsElementSelected(int z) const override { return selected.contains(z); }
        void SetElementSelected(int z, bool on) override {
            if (on)
                selected.insert(z);
            else
                selected.erase(z);
        }
        bool GetElementStranger(int) const override { return false; }
    } table;
    CElBut iron(table, 26, Qt::yellow);
    CElBut gold(table, 79, Qt::yellow);

    QTest::mouseClick(&iron, Qt::LeftButton);
    EXPECT_EQ(table.current, 26);
    EXPECT_TRUE(table.selected.empty());
    QTest::mouseClick(&iron, Qt::LeftButton);
    EXPECT_EQ(table.selected, std::set{26});
    QTest::mouseClick(&iron, Qt::LeftButton);
    QTest::mouseDClick(&iron, Qt::LeftButton); // the second of two fast clicks
    EXPECT_EQ(table.selected, std::set{26});
    QTest::mouseClick(&gold, Qt::RightButton);
    EXPECT_EQ(table.current, 79);
    EXPECT_EQ(table.selected, (std::set{26, 79}));
    QTest::mouseClick(&gold, Qt::RightButton);
    EXPECT_EQ(table.selected, std::set{26});
}
