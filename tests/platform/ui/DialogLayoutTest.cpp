#include "platform/ui/DialogLayout.h"

#include <gtest/gtest.h>

// The control lies at 20, 15 with 60 x 30 in a parent of 100 x 100, which becomes 150 x 200.
TEST(DialogLayout, EdgesFollowTheirFlags) {
    static constexpr struct {
        int flags;
        QRect place;
    } CASES[] = {
        {DL_LEFT | DL_TOP, {20, 15, 60, 30}},
        {DL_RIGHT | DL_BOTTOM, {70, 115, 60, 30}},
        {DL_LEFT | DL_RIGHT | DL_TOP | DL_BOTTOM, {20, 15, 110, 130}},
        {DL_SCALE_LEFT | DL_SCALE_TOP, {30, 30, 60, 30}},
        {DL_SCALE_LEFT | DL_RIGHT | DL_SCALE_TOP | DL_BOTTOM, {30, 30, 100, 115}},
        {DL_SCALE_RIGHT | DL_SCALE_BOTTOM, {60, 60, 60, 30}},
        {DL_LEFT | DL_SCALE_RIGHT | DL_TOP | DL_SCALE_BOTTOM, {20, 15, 100, 75}},
        {DL_SCALE_LEFT | DL_SCALE_RIGHT | DL_SCALE_TOP | DL_SCALE_BOTTOM, {30, 30, 90, 60}},
        {DL_LEFT | DL_SCALE_LEFT, {20, 15, 60, 30}},
        {0, {20, 15, 60, 30}},
    };
    for (const auto& row : CASES) {
        QWidget parent;
        parent.resize(100, 100);
        QWidget control(&parent);
        control.setGeometry(20, 15, 60, 30);
        CDialogLayout layout;
        layout.Add(parent, control, row.flags);
        parent.resize(150, 200);
        parent.show();
        EXPECT_EQ(control.geometry(), row.place) << row.flags;
    }
}

TEST(DialogLayout, SkipsControlsThatAreMissingOrGone) {
    QWidget parent;
    parent.resize(100, 100);
    parent.show();
    auto* first = new QWidget(&parent);
    auto* second = new QWidget(&parent);
    first->setObjectName(QStringLiteral("7"));
    second->setObjectName(QStringLiteral("9"));
    first->setGeometry(15, 0, 10, 10);
    CDialogLayout layout;
    layout.AddItems(parent, {{7, DL_SCALE_LEFT}, {8, DL_RIGHT}, {9, DL_RIGHT}});

    parent.resize(120, 100);
    EXPECT_EQ(second->x(), 20);

    delete second;
    parent.resize(150, 100);
    EXPECT_EQ(first->x(), 23) << "halves go away from zero";
}
