#include "reports/ui/ElementListField.h"

#include "common/ui/BalloonMsg.h"
#include "periodic/ui/PeriodicTable.h"
#include "reports/Ids.h"

std::optional<TElementList> ReadElementListField(CDialog& dialog, int field) {
    const std::optional<TElementList> elements = ParseElementList(dialog.GetText(field));
    if (!elements)
        ShowControlError(*dialog.Control(field), {IDS_NEED_ELEMENT_SYMBOLS});
    return elements;
}

void EditElementListField(CDialog& dialog, int field, const TServices& services) {
    TElementList elements = ParseElementList(dialog.GetText(field)).value_or(TElementList());
    if (EditElementListInPeriodicTable(&dialog, services, elements))
        dialog.SetText(field, FormatElementList(elements));
}
