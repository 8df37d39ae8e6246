#pragma once

#include "platform/ui/Dialog.h"
#include "services/Services.h"
#include "xraydata/ElementSelection.h"

// A field of a dialog in which the user types symbols of elements.

// None when the text names something else; the user is shown the field.
std::optional<TElementList> ReadElementListField(CDialog& dialog, int field);
// Lets the user choose in the periodic table, beginning with what is typed.
void EditElementListField(CDialog& dialog, int field, const TServices& services);
