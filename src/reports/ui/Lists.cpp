#include "reports/ui/Lists.h"

#include "platform/ui/QtText.h"
#include "reports/ReportTexts.h"

#include <QHeaderView>

static QStringList QtTexts(const TStringList& texts) {
    QStringList converted;
    for (const std::string& text : texts)
        converted << QtText(text);
    return converted;
}

Qt::Alignment QtAlignment(ECellAlignment alignment) {
    return alignment == ECellAlignment::Left     ? Qt::AlignLeft
           : alignment == ECellAlignment::Centre ? Qt::AlignHCenter
                                                 : Qt::AlignRight;
}

void SetListColumns(QTreeWidget& list, const TStringList& captions, std::span<const Qt::Alignment> alignments) {
    list.setHeaderLabels(QtTexts(captions));
    list.setHeaderHidden(false);
    list.setAlternatingRowColors(true);
    list.header()->setSectionsMovable(false);
    for (size_t i = 0; i < alignments.size(); i++)
        list.headerItem()->setTextAlignment(static_cast<int>(i), alignments[i] | Qt::AlignVCenter);
}

void FillList(QTreeWidget& list, const std::vector<TStringList>& rows) {
    const QSignalBlocker silent(list);
    QList<QTreeWidgetItem*> items;
    for (const TStringList& row : rows)
        items << new QTreeWidgetItem(QtTexts(row));
    list.clear();
    list.addTopLevelItems(items);
}

void SelectRow(QTreeWidget& list, int row) {
    const QSignalBlocker silent(list);
    QTreeWidgetItem* item = list.topLevelItem(row);
    list.setCurrentItem(item, 0, QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    if (item)
        list.scrollToItem(item);
}

void OnColumnClick(QTreeWidget& list, std::function<void(int column)> handler) {
    list.header()->setSectionsClickable(true);
    list.header()->setSortIndicatorShown(true);
    QObject::connect(list.header(), &QHeaderView::sectionClicked, &list, std::move(handler));
}

void ShowSortMode(QTreeWidget& list, TSortMode mode) {
    list.header()->setSortIndicator(mode.column, mode.ascending ? Qt::AscendingOrder : Qt::DescendingOrder);
}
