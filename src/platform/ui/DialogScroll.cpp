#include "platform/ui/DialogScroll.h"

#include "platform/ui/DialogStructure.h"
#include "platform/ui/PartLayout.h"
#include "platform/ui/ScrollArea.h"

#include <QLayout>

void ScrollWhatDoesNotFit(QWidget& dialog, const QSize& room) {
    QLayout& layout = *dialog.layout();
    auto* item = dynamic_cast<CPartItem*>(layout.itemAt(0));
    auto* area = item ? qobject_cast<CScrollArea*>(item->widget()) : nullptr;
    QWidget* content = area ? area->widget() : item ? item->widget() : nullptr;
    if (!content || content->objectName() != ABOVE_BUTTONS)
        return;
    const bool isFixed = layout.sizeConstraint() == QLayout::SetFixedSize;
    const QSize others =
        isFixed ? layout.totalSizeHint() - item->sizeHint() : layout.totalMinimumSize() - item->minimumSize();
    const QSize needed = others + (isFixed ? content->sizeHint() : content->minimumSizeHint());
    const bool fits = needed.boundedTo(room) == needed;
    if (!area) {
        if (fits)
            return;
        QWidget* focus = dialog.focusWidget(); // which it loses with its place
        area = new CScrollArea(0, &dialog);
        item->SetWidget(*area); // before the content leaves: the layout drops the item of a widget that does
        area->setWidget(content);
        content->setAutoFillBackground(false);
        area->show();
        if (focus)
            focus->setFocus();
    }
    area->SetLimit(fits ? QSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX) : room - others);
    layout.activate(); // the dialog may now be smaller than before
    if (!fits && !isFixed && !dialog.isMaximized())
        dialog.resize(dialog.size().boundedTo(room));
}
