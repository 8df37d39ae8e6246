#pragma once

#include "common/TextLists.h"
#include "common/ui/ListRows.h"
#include "platform/ui/DialogItems.h"
#include "support/Windows.h"

#include <QFileDialog>
#include <QLabel>

// What users do with lists, file dialogs and balloons, and what they see in them.

inline bool IsEnabled(const CDialog& dialog, int id) {
    return dialog.Control(id)->isEnabled();
}

inline QTreeWidget& ListOf(const CDialog& dialog, int id) {
    return *dialog.Control<QTreeWidget>(id);
}

// The cells of a column, between bars.
inline std::string ColumnText(const QTreeWidget& list, int column) {
    TStringList cells;
    for (int row = 0; row < list.topLevelItemCount(); row++)
        cells.push_back(list.topLevelItem(row)->text(column).toStdString());
    return JoinStringList(cells, '|');
}

inline QPoint CellCentre(const QTreeWidget& list, int row, int column) {
    return list.visualRect(list.model()->index(row, column)).center();
}

inline void ClickRow(QTreeWidget& list, int row) {
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, CellCentre(list, row, 0));
    QCoreApplication::sendPostedEvents();
}

// A double click, the text, Enter.
inline void EditCell(QTreeWidget& list, int row, int column, const char* text) {
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, CellCentre(list, row, column));
    QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, CellCentre(list, row, column));
    for (QLineEdit* field : list.findChildren<QLineEdit*>()) {
        if (field->isHidden())
            continue;
        field->setText(QtText(text));
        return QTest::keyClick(field, Qt::Key_Return);
    }
    ADD_FAILURE() << "The cell cannot be edited.";
}

// Types into a cell of a list that is edited in place, and leaves the field open.
inline void TypeIntoCell(QTreeWidget& list, int row, const char* text) {
    list.setCurrentItem(list.topLevelItem(row));
    QTest::keyClick(&list, Qt::Key_F2);
    const QList<QLineEdit*> fields = list.findChildren<QLineEdit*>();
    ASSERT_FALSE(fields.empty());
    fields.back()->setText(QtText(text));
}

// A step of a CDialogScript: the user names this file in a file dialog.
inline std::function<void(QFileDialog&)> NameFile(std::filesystem::path file) {
    return [file](QFileDialog& dialog) {
        dialog.findChild<QTreeView*>()->clearSelection();
        dialog.findChild<QLineEdit*>()->setText(QtText(file.string()));
        static_cast<QDialog&>(dialog).accept();
    };
}

// The text of the balloon that is shown; empty when there is none.
inline std::string BalloonText() {
    std::string text;
    for (const QWidget* window : QApplication::topLevelWidgets())
        if (window->windowType() == Qt::ToolTip && window->isVisible())
            for (const QLabel* label : window->findChildren<QLabel*>())
                text += label->text().remove(BREAK_MARK).toStdString();
    return text;
}
