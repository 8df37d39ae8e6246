#include "TestResources.h"

#include "support/TestApplication.h"
#include "support/Windows.h"

#include "platform/ui/ListLook.h"

#include <QHeaderView>
#include <QToolTip>
#include <QTreeWidget>

namespace {

class ListLook : public testing::Test {
  protected:
    ListLook() { m_dialog.show(); }

    QString ToolTipOf(int column) {
        const QPoint cell = m_list.visualRect(m_list.indexFromItem(&m_row, column)).center();
        QHelpEvent event(QEvent::ToolTip, cell, m_list.viewport()->mapToGlobal(cell));
        QApplication::sendEvent(m_list.viewport(), &event);
        return event.isAccepted() ? QToolTip::text() : QString();
    }

    CTestApplication m_application{TestResources()};
    CDialog m_dialog{DIALOG_EVERYTHING};
    QTreeWidget& m_list = *m_dialog.Control<QTreeWidget>(IDC_LIST);
    QTreeWidgetItem& m_row =
        *new QTreeWidgetItem(&m_list, {QStringLiteral("Stainless <steel> ").repeated(9), QStringLiteral("1")});
};

} // namespace

TEST_F(ListLook, OnlyACutCellHasAToolTip) {
    EXPECT_TRUE(ToolTipOf(1).isEmpty());
    EXPECT_TRUE(ToolTipOf(0).contains(QStringLiteral("&lt;steel&gt;")));
    EXPECT_GE(m_list.visualItemRect(&m_row).height(), m_list.fontMetrics().height() + 4);
}

TEST_F(ListLook, AnUntickedBoxCanBeSeenOnADarkList) {
    QPalette dark(QColor(60, 60, 60), QColor(50, 50, 50));
    dark.setColor(QPalette::Base, QColor(35, 35, 35));
    m_list.setPalette(dark);
    m_row.setText(0, {});
    m_row.setCheckState(0, Qt::Unchecked);
    m_list.setCurrentItem(nullptr);
    const QImage cell = m_list.viewport()->grab(m_list.visualRect(m_list.indexFromItem(&m_row, 0))).toImage();
    int lightest = 0;
    for (int x = 0; x < cell.width(); ++x)
        lightest = std::max(lightest, cell.pixelColor(x, cell.height() / 2).lightness());
    EXPECT_GT(lightest, 100);
}

// The list of samples is left on a name that was just typed.
TEST_F(ListLook, TheSpaceBarTicksARowFromEachCell) {
    m_row.setCheckState(0, Qt::Unchecked);
    m_list.setCurrentItem(&m_row, 1);
    QTest::keyClick(&m_list, Qt::Key_Space);
    EXPECT_EQ(m_row.checkState(0), Qt::Checked);
}

TEST_F(ListLook, ColumnsShareTheRoomUntilAWidthIsChosen) {
    const int first = m_list.columnWidth(0);
    m_dialog.resize(m_dialog.size() + QSize(300, 0));
    EXPECT_GT(m_list.columnWidth(0), first);
    EXPECT_EQ(m_list.header()->length(), m_list.viewport()->width());

    const int own = m_list.findChild<CColumnSpreader*>()->OwnWidth(0);
    while (m_list.columnWidth(0) >= own && m_dialog.width() > m_dialog.minimumWidth())
        m_dialog.resize(m_dialog.size() - QSize(5, 0));
    EXPECT_LT(m_list.columnWidth(0), own) << "a little too wide, the columns give way";
    EXPECT_EQ(m_list.header()->length(), m_list.viewport()->width());

    m_list.setColumnWidth(0, 50);
    m_dialog.resize(m_dialog.size() + QSize(50, 0));
    EXPECT_EQ(m_list.columnWidth(0), 50);
}

TEST_F(ListLook, FittedColumnsStayInSight) {
    FitColumns(m_list);
    EXPECT_EQ(m_list.header()->length(), m_list.viewport()->width());
    EXPECT_GE(m_list.columnWidth(1), m_list.header()->sectionSizeHint(1));
}
