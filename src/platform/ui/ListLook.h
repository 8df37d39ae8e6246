#pragma once

#include <QStyledItemDelegate>

class QAbstractItemView;
class QTreeView;
struct TDialogPart;

// The look that all lists share.

// Gives rows some air, aligns a cell like the title of its column unless it has an alignment of its own, and shows the
// whole text of a cut cell as its tool tip. A list that paints cells itself derives its delegate from this one.
class CListDelegate : public QStyledItemDelegate {
    Q_OBJECT

  public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override;
    bool helpEvent(QHelpEvent* event, QAbstractItemView* view, const QStyleOptionViewItem& option,
                   const QModelIndex& index) override;

  protected:
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override;
};

// Lists of the resource tables have it already; a list class of the program calls it in its constructor.
void ApplyListLook(QAbstractItemView& list);

int ListRowHeight(const QWidget& list);

// Makes each column as wide as its title and texts. Room that is left goes to the last column; where room is lacking,
// the widest columns give way. For lists of up to some hundred rows, after they have been filled.
void FitColumns(QTreeView& list);

// The width of a ListView's column in characters.
int ColumnCharacters(const TDialogPart& column);
