#include "platform/ui/ListLook.h"

#include "platform/Resources.h"

#include <QHeaderView>
#include <QHelpEvent>
#include <QToolTip>
#include <QTreeView>

#include <algorithm>
#include <numeric>

static int RowHeight(const QFontMetrics& metrics) {
    return metrics.height() * 7 / 5 + 1;
}

int ListRowHeight(const QWidget& list) {
    return RowHeight(list.fontMetrics());
}

QSize CListDelegate::sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const {
    return QStyledItemDelegate::sizeHint(option, index).expandedTo({0, RowHeight(option.fontMetrics)});
}

void CListDelegate::initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const {
    QStyledItemDelegate::initStyleOption(option, index);
    const QVariant ofTitle = index.model()->headerData(index.column(), Qt::Horizontal, Qt::TextAlignmentRole);
    if (ofTitle.isValid() && !index.data(Qt::TextAlignmentRole).isValid())
        option->displayAlignment = (Qt::Alignment(ofTitle.toInt()) & Qt::AlignHorizontal_Mask) | Qt::AlignVCenter;
}

bool CListDelegate::helpEvent(QHelpEvent* event, QAbstractItemView* view, const QStyleOptionViewItem& option,
                              const QModelIndex& index) {
    const QString text = index.data().toString();
    const bool isCut = !text.isEmpty() && sizeHint(option, index).width() > option.rect.width();
    if (event->type() != QEvent::ToolTip || !isCut || !index.data(Qt::ToolTipRole).toString().isEmpty())
        return QStyledItemDelegate::helpEvent(event, view, option, index);
    QToolTip::showText(event->globalPos(), Qt::convertFromPlainText(text, Qt::WhiteSpaceNormal), view->viewport(),
                       option.rect);
    return true;
}

void ApplyListLook(QAbstractItemView& list) {
    list.setItemDelegate(new CListDelegate(&list));
}

void FitColumns(QTreeView& list) {
    QHeaderView& header = *list.header();
    const bool stretches = header.stretchLastSection();
    header.setStretchLastSection(false);
    const int air = list.fontMetrics().height() / 2;
    std::vector<int> widths(header.count());
    for (int column = 0; column < header.count(); ++column) {
        list.resizeColumnToContents(column);
        widths[column] = list.isColumnHidden(column) ? 0 : header.sectionSize(column) + air;
    }
    // A list that is not shown yet does not know its width.
    int excess = list.isVisible() ? std::accumulate(widths.begin(), widths.end(), 0) - list.viewport()->width() : 0;
    for (const int narrowest = 10 * list.fontMetrics().averageCharWidth(); excess > 0; --excess) {
        int& widest = *std::max_element(widths.begin(), widths.end());
        if (widest <= narrowest)
            break;
        --widest;
    }
    for (int column = 0; column < header.count(); ++column)
        if (widths[column])
            header.resizeSection(column, widths[column]);
    header.setStretchLastSection(stretches);
}

int ColumnCharacters(const TDialogPart& column) {
    static constexpr int FEWEST = 10;
    return column.characters ? column.characters
                             : std::max(FEWEST, static_cast<int>(CountCharacters(column.control.text)) + 2);
}
