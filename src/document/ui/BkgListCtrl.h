#pragma once

#include <QTreeWidget>

// A list whose first column shows a colour for each row, its background, also while the row is selected.
class CBkgListCtrl : public QTreeWidget {
    Q_OBJECT

  public:
    explicit CBkgListCtrl(QWidget* parent = nullptr);
};
