#include "platform/ui/NoticeDialogs.h"

#include "platform/ui/Application.h"
#include "platform/ui/Pictures.h"
#include "platform/ui/QtText.h"

#include <QLabel>

static constexpr const char* SECTION = "DoNotShowAgain";

static void ShowIcon(QLabel* label, EIcon icon) {
    if (label)
        label->setPixmap(StandardIcon(icon).pixmap(label->size()));
}

CCustomWarningDlg::CCustomWarningDlg(std::string_view message, QWidget* parent) : CDialog(15041, parent) {
    SetText(15043, message);
    MakeRoomForText(15043);
    ShowIcon(Control<QLabel>(15044), EIcon::Warning);
}

CDoNotShowAgainDialog::CDoNotShowAgainDialog(QWidget* parent, int id, const TMessageText& message, std::string_view key,
                                             bool rememberCancel)
    : CDialog(id, parent), m_key(key), m_rememberCancel(rememberCancel) {
    setWindowTitle(QtText(Application().Name()));
    SetText(1249, FormatMessageText(message));
    MakeRoomForText(1249);
    ShowIcon(Control<QLabel>(1248), message.icon);
}

int CDoNotShowAgainDialog::DoModal() {
    CSettings& settings = Application().Settings();
    const std::string show = "show: " + m_key;
    const std::string button = "button: " + m_key;
    const int remembered = settings.GetInt(SECTION, button);
    if (!settings.GetInt(SECTION, show, 1) && remembered)
        return remembered;

    const int answer = CDialog::DoModal();
    if (answer == IDCANCEL && !m_rememberCancel)
        return answer;
    const bool again = !IsChecked(1250);
    const CSettings::CGroup group(settings);
    (void)settings.SetInt(SECTION, show, again);
    (void)settings.SetInt(SECTION, button, answer);
    if (!again)
        (void)settings.SetInt("Properties", "Show All Messages", 0);
    return answer;
}

void ResetDoNotShowAgainMessages() {
    (void)Application().Settings().DeleteSection(SECTION);
}
