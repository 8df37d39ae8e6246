#include "profile/ui/HardwareProfileDialog.h"

#include "profile/Ids.h"
#include "profile/ProfileTexts.h"

#include <QPlainTextEdit>

CHardwareProfileDialog::CHardwareProfileDialog(QWidget* parent, const THardwareProfile& profile, bool home)
    : CDialog(home ? IDD_INSTRUMENT_DESCRIPTION : IDD_INSTRUMENT_SUMMARY, parent) {
    SetDescriptionTabStop(*this, IDC_INSTRUMENT_TEXT);
    SetText(IDC_INSTRUMENT_TEXT, GetInstrumentDescription(profile, home));
}

void SetDescriptionTabStop(const CDialog& dialog, int id) {
    static constexpr int TAB_UNITS = 33;
    dialog.Control<QPlainTextEdit>(id)->setTabStopDistance(TAB_UNITS * DialogUnit(dialog).width());
}
