#include "services/ui/PasswordDialogs.h"

#include "common/UserSettings.h"
#include "common/ui/BalloonMsg.h"
#include "platform/ui/Application.h"
#include "services/Ids.h"

#include <QLineEdit>

namespace {

constexpr int LONGEST_PASSWORD = 31;

class CPswdDialog : public CDialog {
  public:
    CPswdDialog(int promptText, EPasswordPrompt prompt) : CDialog(IDD_PASSWORD, Application().FrontWindow()) {
        SetText(IDC_PASSWORD_PROMPT, LoadText(promptText));
        Show({IDC_PASSWORD_WRONG}, prompt == EPasswordPrompt::AfterWrongPassword);
        Control<QLineEdit>(IDC_PASSWORD_TYPED)->setMaxLength(LONGEST_PASSWORD); // as in the editor
    }
};

// The controls of one right in the editor.
struct TRow {
    int protect;
    int password;
    int confirm;
};

constexpr std::array<TRow, ACCESS_RIGHTS.size()> ROWS = {{
    {IDC_PASSWORDS_MASTER, IDC_PASSWORDS_MASTER_TYPED, IDC_PASSWORDS_MASTER_AGAIN},
    {IDC_PASSWORDS_LAUNCH, IDC_PASSWORDS_LAUNCH_TYPED, IDC_PASSWORDS_LAUNCH_AGAIN},
    {IDC_PASSWORDS_PRODUCT, IDC_PASSWORDS_PRODUCT_TYPED, IDC_PASSWORDS_PRODUCT_AGAIN},
    {IDC_PASSWORDS_XRAY_DATABASE, IDC_PASSWORDS_XRAY_DATABASE_TYPED, IDC_PASSWORDS_XRAY_DATABASE_AGAIN},
    {IDC_PASSWORDS_ENERGY_SCALE, IDC_PASSWORDS_ENERGY_SCALE_TYPED, IDC_PASSWORDS_ENERGY_SCALE_AGAIN},
}};

} // namespace

std::optional<std::string> AskPassword(int promptText, EPasswordPrompt prompt) {
    CPswdDialog dialog(promptText, prompt);
    return dialog.DoModal() == IDOK ? std::optional(dialog.GetText(IDC_PASSWORD_TYPED)) : std::nullopt;
}

void EditPasswords(const TServices& services, QWidget* parent) {
    services.rights.SetRightGranted(EAccessRight::Master, false);
    services.rights.UnlockRights(""); // nobody is asked for a password that there is not
    if (services.rights.CheckAccessRight(EAccessRight::Master))
        CEditPswdDialog(services, parent).DoModal();
}

CEditPswdDialog::CEditPswdDialog(const TServices& services, QWidget* parent)
    : CDialog(IDD_EDIT_PASSWORDS, parent), m_services(services) {
    OnCommand(IDC_PASSWORDS_SHOW, [this] { UpdateControls(); });
    for (const TRow& row : ROWS) {
        OnCommand(row.protect, [this] { UpdateControls(); });
        for (const int field : {row.password, row.confirm})
            Control<QLineEdit>(field)->setMaxLength(LONGEST_PASSWORD);
    }
}

bool CEditPswdDialog::OnInitDialog() {
    SetChecked(IDC_PASSWORDS_SHOW, Get(m_services.settings, SHOW_PASSWORDS));
    SetChecked(IDC_PASSWORDS_MASTER, true);
    UpdateControls();
    FocusOn(IDC_PASSWORDS_MASTER_TYPED);
    return false;
}

// A password that can be read needs no confirmation.
void CEditPswdDialog::UpdateControls() {
    const bool isShown = IsChecked(IDC_PASSWORDS_SHOW);
    Enable({IDC_PASSWORDS_CONFIRM_TITLE}, !isShown);
    for (const TRow& row : ROWS) {
        Control<QLineEdit>(row.password)->setEchoMode(isShown ? QLineEdit::Normal : QLineEdit::Password);
        Enable({row.password}, IsChecked(row.protect));
        Enable({row.confirm}, IsChecked(row.protect) && !isShown);
        if (isShown)
            SetText(row.confirm, "");
    }
}

std::optional<TPasswords> CEditPswdDialog::ReadPasswords() {
    TPasswords passwords;
    for (size_t i = 0; i < ROWS.size(); i++) {
        const TRow& row = ROWS[i];
        if (!IsChecked(row.protect))
            continue;
        const std::string& password = passwords[i] = GetText(row.password);
        if (password.empty()) {
            ShowControlError(*Control(row.password), {IDS_PASSWORD_EMPTY});
            return std::nullopt;
        }
        if (!IsChecked(IDC_PASSWORDS_SHOW) && GetText(row.confirm) != password) {
            ShowControlError(*Control(row.confirm), {IDS_PASSWORD_NOT_CONFIRMED});
            return std::nullopt;
        }
    }
    return passwords;
}

void CEditPswdDialog::OnOK() {
    const std::optional<TPasswords> passwords = ReadPasswords();
    if (!passwords)
        return;
    const auto wait = m_services.questions.ShowWait();
    if (const TStatus saved = m_services.rights.SetPasswords(*passwords); !saved) {
        m_services.questions.Tell({IDS_RIGHTS_FILE_NOT_SAVED, {GetRightsFilePath().string(), saved.Error().text}});
        return;
    }
    (void)Set(m_services.settings, SHOW_PASSWORDS, IsChecked(IDC_PASSWORDS_SHOW));
    EndDialog(IDOK);
}
