#pragma once

#include <QStyledItemDelegate>

#include <vector>

class QAbstractItemView;
class QTreeView;
struct TDialogPart;

// The look that all lists share.

// Gives rows some air, aligns a cell like the title of its column unless it has an alignment of its own, and shows the
// whole text of a cut cell as its tool tip. Where keys move from cell to cell, the current one is darker than its row.
// The space bar ticks a row from each of its cells. A list that paints cells itself derives its delegate from this one.
class CListDelegate : public QStyledItemDelegate {
    Q_OBJECT

  public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override;
    bool helpEvent(QHelpEvent* event, QAbstractItemView* view, const QStyleOptionViewItem& option,
                   const QModelIndex& index) override;
    bool editorEvent(QEvent* event, QAbstractItemModel* model, const QStyleOptionViewItem& option,
                     const QModelIndex& index) override;

  protected:
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override;
};

// Lists of the resource tables have it already; a list class of the program calls it in its constructor.
void ApplyListLook(QAbstractItemView& list);

int ListRowHeight(const QWidget& list);

// The style outlines an empty check box with a darker shade of the window's colour, which vanishes on a dark desktop.
// This gives the colours for drawing the box alone another one.
void ShowCheckOutline(QPalette& colors);

// Makes each column as wide as its title and texts. Room that is left goes to the last column; where room is lacking,
// the widest columns give way. For lists of up to some hundred rows, after they have been filled.
void FitColumns(QTreeView& list);

// Gives a column the width that it had in an earlier window. A last one that stretches takes only what is left, since
// it must make room when a scroll bar comes.
void RestoreColumnWidth(QTreeView& list, int column, int width);

// Widens the columns of a list in proportion until they fill it, whenever its size or font changes, so that no text is
// cut beside an empty strip. It rests as soon as anybody else sets the width of a column.
class CColumnSpreader : public QObject {
    Q_OBJECT

  public:
    explicit CColumnSpreader(QTreeView& list); // goes with the list

    void Start();                   // from the widths that the columns have now
    int OwnWidth(int column) const; // without what the column was given here

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    void Spread();

    QTreeView& m_list;
    std::vector<int> m_widths; // empty while it rests
    int m_characterWidth = 1;  // of the font for which they were chosen
    bool m_spreading = false;
};

// The width of a ListView's column in characters.
int ColumnCharacters(const TDialogPart& column);
