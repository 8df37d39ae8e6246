#include "profile/ui/HardwareProfileDialog.h"

#include "platform/ui/Application.h"
#include "profile/ProfileTexts.h"

#include <QPlainTextEdit>

static constexpr int FULL = 1238;
static constexpr int SUMMARY = 1262;

CHardwareProfileDialog::CHardwareProfileDialog(QWidget* parent, const THardwareProfile& profile, bool home)
    : CDialog(home ? FULL : SUMMARY, parent) {
    // The values stand in one column when labels have this many dialog units to a tab.
    Control<QPlainTextEdit>(1304)->setTabStopDistance(33 * DialogUnit(*this).width());
    SetPicture(1303, 148);
    SetText(1304, home ? FormatProfileDescription(profile, true) : FormatInstrumentSummary(profile));
}

// Both forms have one topic.
void CHardwareProfileDialog::OnHelp() {
    Application().Help().ShowTopic(CHelp::DialogTopic(FULL));
}
