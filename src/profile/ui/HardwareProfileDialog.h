#pragma once

#include "platform/ui/Dialog.h"
#include "profile/HardwareProfile.h"

// Shows the connected instrument as text. `home` is the maker's own start mode, which shows all of it.
class CHardwareProfileDialog : public CDialog {
  public:
    CHardwareProfileDialog(QWidget* parent, const THardwareProfile& profile, bool home);
};

// Sets the tabs of a field for the description of an instrument, so that its values stand in one column.
void SetDescriptionTabStop(const CDialog& dialog, int id);
