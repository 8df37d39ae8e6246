#include "common/ui/BkgListCtrl.h"
#include "common/ui/ClipboardText.h"
#include "common/ui/ComboLists.h"
#include "common/ui/CustomComboBox.h"
#include "common/ui/EditableListCtrl.h"
#include "common/ui/StyledText.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QLabel>
#include <QTest>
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

TEST(ComboLists, OnlyPiecesThatAreEndedBecomeRows) {
    for (const auto& [text, rows] : {std::pair{"fixed|auto|", 2}, {"fixed||auto", 1}, {"fixed", 0}, {"", 0}}) {
        QComboBox box;
        FillComboFromList(text, '|', box);
        EXPECT_EQ(box.count(), rows) << text;
        EXPECT_EQ(box.itemText(0).toStdString(), rows ? "fixed" : "");
    }
}

TEST(ClipboardText, APictureIsNoText) {
    QGuiApplication::clipboard()->setImage(QImage(2, 2, QImage::Format_RGB32));
    EXPECT_EQ(GetClipboardText(), std::nullopt);
    QGuiApplication::clipboard()->setText(QStringLiteral("µ\t1\r\n"));
    EXPECT_EQ(GetClipboardText(), "µ\t1\r\n");
}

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

TEST(StyledText, ChangesOnlyWhatIsGiven) {
    QLabel label;
    const QFont usual = label.font();
    ApplyStyledStatic(label, {.textColor = 0x0000C0});
    EXPECT_EQ(label.font(), usual);
    ApplyStyledStatic(label, {.size = -1050, .flags = TEXT_BOLD});
    EXPECT_EQ(label.font().pointSizeF(), 10.5);
    EXPECT_EQ(label.font().family(), usual.family());
    EXPECT_TRUE(label.font().bold());
    EXPECT_EQ(label.palette().color(label.foregroundRole()), QColor(0xC0, 0, 0));
}
