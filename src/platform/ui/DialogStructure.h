#pragma once

#include "platform/ui/DialogTemplate.h"

#include <QString>

// The name of the widget with all that stands above the last row, where that has the buttons. It is the first in the
// holder's layout.
inline const QString ABOVE_BUTTONS = QStringLiteral("above the buttons");

// Makes the widgets of a dialog's structure as the content of `holder`, which gets a layout without margins. Gives all
// controls and containers that have a number, in the order of the table.
std::vector<TDialogControl> MakeParts(const TDialogPart& content, int dialogId, QWidget& holder);
