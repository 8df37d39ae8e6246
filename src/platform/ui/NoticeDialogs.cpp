#include "platform/ui/NoticeDialogs.h"

#include "platform/SettingNames.h"
#include "platform/ui/Application.h"

#include <QPushButton>

static constexpr const char* SECTION = "DoNotShowAgain";

CCustomWarningDlg::CCustomWarningDlg(std::string_view message, QWidget* parent) : CDialog(IDD_CUSTOM_WARNING, parent) {
    SetText(IDC_CUSTOM_WARNING_MESSAGE, message);
}

CDoNotShowAgainDialog::CDoNotShowAgainDialog(QWidget* parent, int id, const TMessageText& message, std::string_view key,
                                             bool rememberCancel)
    : CDialog(id, parent), m_key(key), m_rememberCancel(rememberCancel) {
    SetText(IDC_DO_NOT_SHOW_MESSAGE, FormatMessageText(message));
    SetSign(IDC_DO_NOT_SHOW_SIGN, message.icon);
    if (auto* cancel = Control<QPushButton>(IDCANCEL); cancel && !message.isHarmless)
        cancel->setDefault(true);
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
    const bool again = !IsChecked(IDC_DO_NOT_SHOW_AGAIN);
    const CSettings::CGroup group(settings);
    (void)settings.SetInt(SECTION, show, again);
    (void)settings.SetInt(SECTION, button, answer);
    if (!again)
        (void)settings.SetInt(PROPERTIES_SECTION, SHOW_ALL_MESSAGES, 0);
    return answer;
}

void ResetDoNotShowAgainMessages() {
    (void)Application().Settings().DeleteSection(SECTION);
}
