#pragma once

#include <QTreeWidget>

// The rows of a list.

// -1 when there is none.
inline int SelectedRow(const QTreeWidget& list) {
    return list.indexOfTopLevelItem(list.selectedItems().value(0));
}

// The check box of a cell. Ticking or unticking gives the cell one.
inline bool IsTicked(const QTreeWidgetItem& row, int column = 0) {
    return row.checkState(column) == Qt::Checked;
}
inline void Tick(QTreeWidgetItem& row, bool ticked, int column = 0) {
    row.setCheckState(column, ticked ? Qt::Checked : Qt::Unchecked);
}
