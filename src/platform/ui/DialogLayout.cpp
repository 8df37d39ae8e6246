#include "platform/ui/DialogLayout.h"

#include <QEvent>

#include <cmath>

namespace {

// One direction of a control: where it starts and how long it is.
struct TSpan {
    int start;
    int length;
};

} // namespace

// `flags` are those of the horizontal direction; the vertical ones stand one bit higher. `captured` is the control's
// span when the parent was `before` long; now it is `now` long.
static TSpan PlaceSpan(unsigned flags, TSpan captured, int before, int now) {
    const double scale = before ? static_cast<double>(now) / before : 0;
    const int margin = before - captured.start - captured.length; // behind the control
    const int scaledStart = static_cast<int>(std::lround(captured.start * scale));
    const int scaledMargin = static_cast<int>(std::lround(margin * scale));
    switch (flags) {
    case DL_RIGHT:
        return {now - captured.length - margin, captured.length};
    case DL_LEFT | DL_RIGHT:
        return {captured.start, now - captured.start - margin};
    case DL_SCALE_LEFT:
        return {scaledStart, captured.length};
    case DL_SCALE_LEFT | DL_RIGHT:
        return {scaledStart, now - scaledStart - margin};
    case DL_SCALE_RIGHT:
        return {now - scaledMargin - captured.length, captured.length};
    case DL_LEFT | DL_SCALE_RIGHT:
        return {captured.start, now - scaledMargin - captured.start};
    case DL_SCALE_LEFT | DL_SCALE_RIGHT:
        return {scaledStart, now - scaledMargin - scaledStart};
    default:
        return captured;
    }
}

void CDialogLayout::Capture(TDialogLayoutItem& item) {
    item.parentSize = item.parent->size();
    item.place = item.control->geometry();
    if (!item.parent->isAncestorOf(item.control))
        item.place.moveTopLeft(item.parent->mapFromGlobal(item.place.topLeft()));
    else if (item.control->parentWidget() != item.parent)
        item.place.moveTopLeft(item.control->parentWidget()->mapTo(item.parent, item.place.topLeft()));
}

void CDialogLayout::Place(const TDialogLayoutItem& item) {
    if (!item.parent || !item.control)
        return;
    const QSize size = item.parent->size();
    const TSpan x =
        PlaceSpan(item.flags & 0x55, {item.place.x(), item.place.width()}, item.parentSize.width(), size.width());
    const TSpan y = PlaceSpan((item.flags & 0xAA) >> 1, {item.place.y(), item.place.height()}, item.parentSize.height(),
                              size.height());
    QPoint corner(x.start, y.start);
    if (!item.parent->isAncestorOf(item.control))
        corner = item.parent->mapToGlobal(corner);
    else if (item.control->parentWidget() != item.parent)
        corner = item.control->parentWidget()->mapFrom(item.parent, corner);
    item.control->setGeometry(QRect(corner, QSize(x.length, y.length)));
}

void CDialogLayout::Add(QWidget& parent, QWidget& control, uint8_t flags) {
    TDialogLayoutItem& item = m_items.emplace_back(TDialogLayoutItem{&parent, &control, flags, {}, {}});
    Capture(item);
    parent.installEventFilter(this);
}

void CDialogLayout::AddItems(QWidget& parent, std::span<const TDialogLayoutRow> rows) {
    for (const TDialogLayoutRow& row : rows)
        if (auto* control = parent.findChild<QWidget*>(QString::number(row.id), Qt::FindDirectChildrenOnly))
            Add(parent, *control, row.flags);
}

bool CDialogLayout::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::Resize)
        for (const TDialogLayoutItem& item : m_items)
            if (item.parent == watched)
                Place(item);
    return false;
}
