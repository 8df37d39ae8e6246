#pragma once

#include "periodic/ui/TableActions.h"
#include "reports/Ids.h"
#include "support/TestReports.h"
#include "support/Windows.h"

#include <QTreeWidget>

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

inline int CurrentRow(const QTreeWidget& list) {
    return list.selectedItems().empty() ? -1 : list.indexOfTopLevelItem(list.selectedItems().front());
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
