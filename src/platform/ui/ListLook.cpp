#include "platform/ui/ListLook.h"

#include "platform/Resources.h"

#include <QHeaderView>
#include <QHelpEvent>
#include <QScopedValueRollback>
#include <QTextDocument>
#include <QToolTip>
#include <QTreeView>

#include <algorithm>
#include <numeric>

static int RowHeight(const QFontMetrics& metrics) {
    return metrics.height() * 7 / 5 + 1;
}

void ShowCheckOutline(QPalette& colors) {
    if (colors.base().color().lightnessF() < 0.5F)
        colors.setColor(QPalette::Window, Qt::lightGray);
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
    QPalette& colors = option->palette;
    if (option->features & QStyleOptionViewItem::HasCheckIndicator)
        ShowCheckOutline(colors);
    const auto* tree = qobject_cast<const QTreeView*>(option->widget);
    if (tree && !tree->allColumnsShowFocus() && option->state.testFlag(QStyle::State_HasFocus))
        colors.setColor(QPalette::Highlight, colors.highlight().color().darker(150));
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

// Qt asks the current cell alone, which the user may have left on the row's text.
bool CListDelegate::editorEvent(QEvent* event, QAbstractItemModel* model, const QStyleOptionViewItem& option,
                                const QModelIndex& index) {
    QModelIndex cell = index;
    for (int column = 0; event->type() == QEvent::KeyPress && column < model->columnCount(index.parent()); ++column)
        if (!cell.data(Qt::CheckStateRole).isValid())
            cell = index.siblingAtColumn(column);
    return QStyledItemDelegate::editorEvent(event, model, option, cell);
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

static bool IsStretched(const QHeaderView& header, int column) {
    return header.stretchLastSection() && header.visualIndex(column) == header.count() - 1;
}

void RestoreColumnWidth(QTreeView& list, int column, int width) {
    const QHeaderView& header = *list.header();
    list.setColumnWidth(column, IsStretched(header, column) ? header.minimumSectionSize() : width);
}

CColumnSpreader::CColumnSpreader(QTreeView& list) : QObject(&list), m_list(list) {
    list.viewport()->installEventFilter(this);
    QHeaderView* header = list.header();
    connect(header, &QHeaderView::sectionResized, this, [this, header](int column) {
        if (!m_spreading && !IsStretched(*header, column))
            m_widths.clear();
    });
    connect(header, &QHeaderView::sectionCountChanged, this, [this] { m_widths.clear(); });
}

void CColumnSpreader::Start() {
    m_widths.clear();
    for (int column = 0; column < m_list.header()->count(); ++column)
        m_widths.push_back(m_list.columnWidth(column));
    m_characterWidth = std::max(1, m_list.fontMetrics().horizontalAdvance(u'0'));
    if (m_list.isVisible())
        Spread();
}

int CColumnSpreader::OwnWidth(int column) const {
    return m_widths.empty() ? m_list.columnWidth(column) : m_widths[column];
}

void CColumnSpreader::Spread() {
    const int whole = std::accumulate(m_widths.begin(), m_widths.end(), 0);
    if (whole <= 0 || m_spreading || m_list.header()->stretchSectionCount() > 0)
        return;
    const QScopedValueRollback spreading(m_spreading, true);
    const int needed = whole * m_list.fontMetrics().horizontalAdvance(u'0') / m_characterWidth;
    // Columns that are a little too wide give way, which spares the list a scroll bar.
    const int width = m_list.viewport()->width();
    const int room = width >= needed * 4 / 5 ? width : needed;
    int before = 0; // the own widths of the columns so far
    for (int column = 0; column < static_cast<int>(m_widths.size()); ++column) {
        const int left = before * room / whole;
        before += m_widths[column];
        m_list.setColumnWidth(column, before * room / whole - left);
    }
}

bool CColumnSpreader::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::Resize || event->type() == QEvent::FontChange)
        Spread();
    return false;
}

int ColumnCharacters(const TDialogPart& column) {
    static constexpr int FEWEST = 10;
    return column.characters ? column.characters
                             : std::max(FEWEST, static_cast<int>(CountCharacters(column.control.text)) + 2);
}
