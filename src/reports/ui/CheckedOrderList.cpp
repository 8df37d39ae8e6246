#include "reports/ui/CheckedOrderList.h"

#include "common/ui/ListRows.h"
#include "platform/ui/QtText.h"
#include "reports/ui/Lists.h"

CCheckedOrderList::CCheckedOrderList(CDialog& dialog, TControls controls, std::function<void()> changed)
    : m_dialog(dialog), m_controls(controls), m_list(*dialog.Control<QTreeWidget>(controls.list)),
      m_changed(std::move(changed)) {
    m_list.setHeaderHidden(true);
    dialog.OnCommand(controls.up, [this] { Move(-1); });
    dialog.OnCommand(controls.down, [this] { Move(1); });
    QObject::connect(&m_list, &QTreeWidget::itemSelectionChanged, &dialog, [this] { UpdateButtons(); });
    QObject::connect(&m_list, &QTreeWidget::itemChanged, &dialog, [this](QTreeWidgetItem* row) {
        m_items[m_list.indexOfTopLevelItem(row)].checked = IsTicked(*row);
        m_changed();
    });
}

void CCheckedOrderList::SetItems(std::vector<TItem> items) {
    m_items = std::move(items);
    Fill(0);
}

void CCheckedOrderList::Fill(int selected) {
    const QSignalBlocker silent(m_list);
    m_list.clear();
    for (const TItem& item : m_items)
        Tick(*new QTreeWidgetItem(&m_list, {QtText(item.text)}), item.checked);
    SelectRow(m_list, selected);
    UpdateButtons();
}

void CCheckedOrderList::Move(int direction) {
    const int row = SelectedRow(m_list);
    std::swap(m_items[row], m_items[row + direction]);
    Fill(row + direction);
    m_changed();
}

void CCheckedOrderList::UpdateButtons() {
    const int row = SelectedRow(m_list);
    m_dialog.Enable({m_controls.up}, row > 0);
    m_dialog.Enable({m_controls.down}, row >= 0 && row + 1 < std::ssize(m_items));
}
