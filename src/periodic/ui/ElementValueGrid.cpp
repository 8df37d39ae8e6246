#include "periodic/ui/ElementValueGrid.h"

#include "common/Numbers.h"
#include "common/ui/BalloonMsg.h"
#include "common/ui/HotEdit.h"
#include "periodic/Ids.h"
#include "platform/Resources.h"
#include "platform/ui/QtText.h"
#include "xraydata/Symbols.h"

#include <QHeaderView>

CElementValueGrid::CElementValueGrid(QTreeWidget& list, TElementValueColumns columns)
    : m_list(list), m_columns(std::move(columns)) {
    if (!m_columns.label)
        m_columns.label = ElementSymbol;
    QStringList titles{QtText(LoadText(IDS_COLUMN_ELEMENT)), QtText(m_columns.caption)};
    std::vector<int> editable{COLUMN_VALUE};
    if (HasSecondColumn()) {
        titles << QtText(LoadText(IDS_COLUMN_UNCERTAINTY));
        editable.push_back(COLUMN_SECOND_VALUE);
    }
    list.setHeaderLabels(titles);
    list.header()->setStretchLastSection(false);
    list.header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    for (const int column : editable) {
        list.header()->setSectionResizeMode(column, QHeaderView::Stretch);
        list.headerItem()->setTextAlignment(column, Qt::AlignRight | Qt::AlignVCenter);
    }
    m_editor = new CHotEdit(list, editable);
    QObject::connect(m_editor, &CHotEdit::Activated, m_editor,
                     [editor = m_editor](QTreeWidgetItem* row, int column) { editor->Edit(*row, column); });
}

void CElementValueGrid::ShowCell(QTreeWidgetItem& row, EColumn column, double value) const {
    const double shown = value * m_columns.scale;
    ShowCellReal(row, column, shown,
                 m_columns.decimals < 0 ? FormatDoubleTrimmed(shown) : FormatDoubleFixed(shown, m_columns.decimals));
}

void CElementValueGrid::Fill(const TElementValuePairs& values) {
    m_editor->Cancel();
    m_elements = ElementsOfList(values);
    m_list.clear();
    for (const auto& [number, value, secondValue] : values) {
        auto* row = new QTreeWidgetItem(&m_list, {QtText(m_columns.label(number))});
        ShowCell(*row, COLUMN_VALUE, value);
        if (HasSecondColumn() && secondValue != 0)
            ShowCell(*row, COLUMN_SECOND_VALUE, secondValue);
    }
    m_list.setCurrentItem(m_list.topLevelItem(0));
}

void CElementValueGrid::SetElements(const TElementList& elements) {
    const TElementList formerElements = m_elements;
    Fill(ListForElements(elements, ReadLeniently()));
    for (int row = 0; row < m_list.topLevelItemCount(); ++row)
        if (!ElementListContains(formerElements, elements[row]))
            m_list.topLevelItem(row)->setText(COLUMN_VALUE, {});
}

bool CElementValueGrid::ReadCell(int row, EColumn column, double& value, bool strictly) const {
    QTreeWidgetItem& item = *m_list.topLevelItem(row);
    const double number = item.text(column).trimmed().isEmpty() ? 0 : ReadCellReal(item, column).value_or(-1);
    value = number > 0 ? number / m_columns.scale : 0;
    if (number >= 0 || !strictly)
        return true;
    const int message = column == COLUMN_VALUE ? m_columns.valueMessage : m_columns.secondValueMessage;
    ShowListCellError(m_list, item, column, {message, {m_columns.label(m_elements[row])}});
    return false;
}

std::optional<TElementValuePairs> CElementValueGrid::Read(bool strictly) {
    m_editor->Commit();
    TElementValuePairs values = ListForElements(m_elements, {});
    for (int row = 0; row < std::ssize(values); ++row)
        if (!ReadCell(row, COLUMN_VALUE, values[row].value, strictly) ||
            !ReadCell(row, COLUMN_SECOND_VALUE, values[row].secondValue, strictly))
            return std::nullopt;
    return values;
}
