#include "regression/ui/EditableListCtrl.h"

#include <QTest>
#include <gtest/gtest.h>

TEST(EditableListCtrl, TellsClicksOnPicturesOnly) {
    CEditableListCtrl grid;
    grid.setRowCount(2);
    grid.setColumnCount(2);
    grid.SetRowHeight(17);
    QPixmap picture(15, 14);
    picture.fill(Qt::red);
    for (int column = 0; column < 2; column++)
        grid.setItem(1, column, new QTableWidgetItem(column ? QIcon() : QIcon(picture), QStringLiteral("0.5")));
    std::vector<std::pair<int, int>> clicked;
    QObject::connect(&grid, &CEditableListCtrl::ImageClicked,
                     [&](int row, int column) { clicked.emplace_back(row, column); });
    grid.show();

    for (int column = 0; column < 2; column++) {
        const QRect cell = grid.visualItemRect(grid.item(1, column));
        for (const int x : {8, 30})
            QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, cell.topLeft() + QPoint(x, 8));
    }
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, {8, 8}); // a cell without anything
    QTest::mouseClick(grid.viewport(), Qt::RightButton, {},
                      grid.visualItemRect(grid.item(1, 0)).topLeft() + QPoint(8, 8));
    EXPECT_EQ(clicked, (std::vector{std::pair{1, 0}}));
}
