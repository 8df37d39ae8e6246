#include "profile/ui/HardwareProfileDialog.h"

#include "profile/Ids.h"
#include "profile/ProfileTexts.h"

#include <QPlainTextEdit>

static constexpr int TAB_UNITS = 33; // with tabs of so many dialog units the values stand in one column

CHardwareProfileDialog::CHardwareProfileDialog(QWidget* parent, const THardwareProfile& profile, bool home)
    : CDialog(home ? IDD_INSTRUMENT_DESCRIPTION : IDD_INSTRUMENT_SUMMARY, parent) {
    Control<QPlainTextEdit>(IDC_INSTRUMENT_TEXT)->setTabStopDistance(TAB_UNITS * DialogUnit(*this).width());
    SetText(IDC_INSTRUMENT_TEXT, GetInstrumentDescription(profile, home));
}
