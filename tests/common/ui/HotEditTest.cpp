#include "common/ui/HotEdit.h"

#include <QApplication>
#include <QDialog>
#include <QMenu>
#include <QPushButton>
#include <QTest>
#include <QVBoxLayout>
#include <gtest/gtest.h>

#include <vector>

namespace {

// A dialog with a list of three columns, of which the last two can be edited, and a default button.
class HotEdit : public testing::Test {
  protected:
    HotEdit() {
        list.setColumnCount(3);
        list.setRootIsDecorated(false);
        for (const char* name : {"One", "Two", "Three"})
            new QTreeWidgetItem(&list, {QString::fromUtf8(name), QStringLiteral("a"), QStringLiteral("b")});
        list.setCurrentItem(list.topLevelItem(1));
        auto* layout = new QVBoxLayout(&dialog);
        layout->addWidget(&list);
        layout->addWidget(&button);
        button.setDefault(true);

        QObject::connect(&button, &QPushButton::clicked, [this] { seenByButton.push_back(Cell()); });
        QObject::connect(&edit, &CHotEdit::Activated,
                         [this](QTreeWidgetItem* item, int column) { edit.Edit(*item, column); });
        QObject::connect(&edit, &CHotEdit::Committed, [this](QTreeWidgetItem*, int, const QString& before) {
            committed.push_back(before.toStdString());
        });
        dialog.show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&dialog));
        list.setFocus();
    }

    std::string Cell(int column = 1) const { return list.topLevelItem(1)->text(column).toStdString(); }
    static QLineEdit* Field() { return qobject_cast<QLineEdit*>(QApplication::focusWidget()); }

    void Type(const char* text) {
        QTest::keyClick(&list, Qt::Key_F2);
        ASSERT_TRUE(Field());
        QTest::keyClicks(Field(), QString::fromUtf8(text));
    }

    QDialog dialog;
    QTreeWidget& list = *new QTreeWidget;
    QPushButton& button = *new QPushButton(QStringLiteral("&Measure"));
    CHotEdit& edit = *new CHotEdit(list, {1, 2});
    std::vector<std::string> committed;    // what the cells held before
    std::vector<std::string> seenByButton; // the cell when the button was pressed
};

TEST_F(HotEdit, EnterCommitsOnceAndPressesNoButton) {
    Type("new");
    QTest::keyClick(Field(), Qt::Key_Return);
    EXPECT_EQ(Cell(), "new");
    EXPECT_EQ(committed, std::vector<std::string>{"a"});
    EXPECT_TRUE(seenByButton.empty());
    EXPECT_TRUE(list.hasFocus());

    QTest::keyClick(&list, Qt::Key_Return); // opens it again
    EXPECT_TRUE(edit.IsEditing());
    EXPECT_TRUE(seenByButton.empty());
}

TEST_F(HotEdit, AnArrowCommitsAndGoesToTheNextRow) {
    Type("new");
    QTest::keyClick(Field(), Qt::Key_Down);
    EXPECT_EQ(Cell(), "new");
    EXPECT_FALSE(edit.IsEditing());
    EXPECT_EQ(list.currentItem(), list.topLevelItem(2));
}

// Wherever the mouse lies.
TEST_F(HotEdit, KeysReachEveryCell) {
    QCursor::setPos(list.viewport()->mapToGlobal(list.visualRect(list.model()->index(1, 1)).center()));
    QTest::keyClick(&list, Qt::Key_Right); // from the name, which nobody edits
    QTest::keyClick(&list, Qt::Key_Right);
    QTest::keyClick(&list, Qt::Key_Up);
    Type("first");
    EXPECT_EQ(list.currentItem(), list.topLevelItem(0));

    for (const char* text : {"second", "third"}) {
        QTest::keyClick(Field(), Qt::Key_Tab);
        QCoreApplication::processEvents();
        ASSERT_TRUE(Field()) << text;
        QTest::keyClicks(Field(), QString::fromUtf8(text));
    }
    QTest::keyClick(Field(), Qt::Key_Backtab);
    QCoreApplication::processEvents();
    EXPECT_EQ(Field()->selectedText(), QStringLiteral("second"));
    EXPECT_EQ(list.topLevelItem(0)->text(2), QStringLiteral("first"));
    EXPECT_EQ(Cell(1), "second");
    EXPECT_EQ(Cell(2), "third");

    edit.Edit(*list.topLevelItem(2), 2);
    QTest::keyClick(Field(), Qt::Key_Tab); // the last cell
    QCoreApplication::processEvents();
    EXPECT_TRUE(list.hasFocus());
}

TEST_F(HotEdit, EscapeLeavesTheCellAndTheDialogOpen) {
    Type("new");
    QTest::keyClick(Field(), Qt::Key_Escape);
    EXPECT_EQ(Cell(), "a");
    EXPECT_TRUE(committed.empty());
    EXPECT_FALSE(edit.IsEditing());
    EXPECT_TRUE(list.hasFocus());
    EXPECT_TRUE(dialog.isVisible());
}

TEST_F(HotEdit, ACellThatIsNotChangedKeepsItsValue) {
    QTreeWidgetItem& item = *list.topLevelItem(1);
    ShowCellReal(item, 1, 6.40384, "6.40");
    Type("6.40");
    QTest::keyClick(Field(), Qt::Key_Return);
    EXPECT_TRUE(committed.empty());
    EXPECT_EQ(ReadCellReal(item, 1), 6.40384);

    Type("6.4");
    edit.Commit();
    EXPECT_EQ(ReadCellReal(item, 1), 6.4);
    EXPECT_EQ(ReadCellReal(item, 2), std::nullopt);
}

TEST_F(HotEdit, AnythingElseThatIsClickedFindsTheNewText) {
    Type("mouse");
    button.setFocus(Qt::MouseFocusReason);
    EXPECT_EQ(Cell(), "mouse");
    EXPECT_TRUE(button.hasFocus());

    list.setFocus();
    Type("key");
    QTest::keyClick(Field(), Qt::Key_M, Qt::AltModifier);
    EXPECT_TRUE(QTest::qWaitFor([this] { return !seenByButton.empty(); }));
    EXPECT_EQ(seenByButton, std::vector<std::string>{"key"});
    EXPECT_EQ(committed.size(), 2u);
}

TEST_F(HotEdit, ItsOwnMenuDoesNotEndIt) {
    Type("new");
    const QPointer<QLineEdit> field = Field();
    QContextMenuEvent event(QContextMenuEvent::Mouse, {5, 5}, field->mapToGlobal(QPoint(5, 5)));
    QApplication::sendEvent(field, &event);
    auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
    ASSERT_TRUE(menu);
    EXPECT_TRUE(edit.IsEditing());
    menu->close();
    QCoreApplication::processEvents();
    EXPECT_TRUE(edit.IsEditing());
    EXPECT_TRUE(committed.empty());
    QTest::keyClicks(field, QStringLiteral("er"));
    edit.Commit();
    EXPECT_EQ(Cell(), "newer");
}

// As after a refused text: the notice shows a message, then the field again.
TEST_F(HotEdit, TheNoticeMayOpenTheNextField) {
    QObject::connect(&edit, &CHotEdit::Committed, &edit, [this](QTreeWidgetItem* item, int column) {
        button.setFocus();
        if (column == 1)
            edit.Edit(*item, 2);
    });
    Type("new");
    QTest::keyClick(Field(), Qt::Key_Return);
    ASSERT_TRUE(Field());
    EXPECT_EQ(Field()->selectedText(), QStringLiteral("b"));
    EXPECT_EQ(committed.size(), 1u);

    list.clear(); // what was edited is gone
    edit.Commit();
    EXPECT_EQ(committed.size(), 1u);
}

TEST_F(HotEdit, TheNoticeMayFillTheListAnew) {
    QObject::connect(&edit, &CHotEdit::Committed, &list, &QTreeWidget::clear);
    Type("new");
    edit.Edit(*list.topLevelItem(2), 1);
    EXPECT_FALSE(edit.IsEditing());
}

TEST_F(HotEdit, ADoubleClickEditsTheCellUnderTheMouse) {
    const QPoint cell = list.visualRect(list.model()->index(1, 2)).center();
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, cell);
    QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, cell);
    ASSERT_TRUE(Field());
    EXPECT_EQ(Field()->text(), QStringLiteral("b"));
    EXPECT_TRUE(Field()->geometry().contains(cell));
}

} // namespace
