#include "document/ui/BkgListCtrl.h"

#include <gtest/gtest.h>

TEST(BkgListCtrl, ColoursStayWhileARowIsSelected) {
    CBkgListCtrl list;
    list.setColumnCount(2);
    auto* item = new QTreeWidgetItem(&list, {QString(), QStringLiteral("Spectrum")});
    item->setBackground(0, QColor(10, 200, 30));
    list.setCurrentItem(item);
    list.resize(200, 100);
    const QImage picture = list.grab().toImage();
    const auto colorAt = [&](int column) {
        const QRect cell = list.visualRect(list.indexFromItem(item, column));
        return picture.pixelColor(list.viewport()->mapTo(&list, QPoint(cell.right() - 3, cell.center().y())));
    };
    EXPECT_EQ(colorAt(0), QColor(10, 200, 30));
    EXPECT_EQ(colorAt(1), list.palette().color(QPalette::Highlight));
}
