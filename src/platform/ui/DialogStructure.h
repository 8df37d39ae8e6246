#pragma once

#include "platform/ui/DialogTemplate.h"

// Makes the widgets of a dialog's structure as the content of `holder`, which gets a layout without margins. Gives all
// controls and containers that have a number, in the order of the table.
std::vector<TDialogControl> MakeParts(const TDialogPart& content, int dialogId, QWidget& holder);
