#include "regression/ui/EditableListCtrl.h"

#include "platform/ui/ListLook.h"

#include <QHeaderView>
#include <QMouseEvent>

CEditableListCtrl::CEditableListCtrl(QWidget* parent) : QTableWidget(parent) {
    ApplyListLook(*this);
    setEditTriggers(NoEditTriggers);
    setSelectionMode(NoSelection);
    setCornerButtonEnabled(false);
    verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
}

void CEditableListCtrl::SetRowHeight(int height) {
    verticalHeader()->setMinimumSectionSize(height);
    verticalHeader()->setDefaultSectionSize(height);
    setIconSize({height - 1, height - 1});
}

void CEditableListCtrl::mousePressEvent(QMouseEvent* event) {
    QTableWidget::mousePressEvent(event);
    const QTableWidgetItem* cell = event->button() == Qt::LeftButton ? itemAt(event->pos()) : nullptr;
    if (cell && !cell->icon().isNull() && event->pos().x() < visualItemRect(cell).left() + rowHeight(cell->row()))
        Q_EMIT ImageClicked(cell->row(), cell->column());
}
