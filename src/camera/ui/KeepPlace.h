#pragma once

#include <QWidget>

// Nothing moves into the place of the widget while it is hidden. The button that switches the X-rays on must never
// appear where the one that switches them off has been: a second click, or one that comes just too late, would hit it.
inline void KeepPlaceWhenHidden(QWidget& widget) {
    QSizePolicy policy = widget.sizePolicy();
    policy.setRetainSizeWhenHidden(true);
    widget.setSizePolicy(policy);
}
