#pragma once

#include "platform/Ids.h"
#include "platform/ui/Dialog.h"

// A warning with a check box whose state the caller reads afterwards. It ends by its button only.
class CCustomWarningDlg : public CDialog {
    Q_OBJECT

  public:
    CCustomWarningDlg(std::string_view message, QWidget* parent);

    bool IsBoxChecked() const { return IsChecked(IDC_CUSTOM_WARNING_BOX); }

  protected:
    void OnCancel() override {}
};

// A message with a box that keeps it from being shown again; its answer is then given without asking. The settings
// remember both under the message's key.
class CDoNotShowAgainDialog : public CDialog {
    Q_OBJECT

  public:
    // `id` is IDD_DO_NOT_SHOW_NOTICE or IDD_DO_NOT_SHOW_QUESTION. A Cancel is remembered only on demand.
    CDoNotShowAgainDialog(QWidget* parent, int id, const TMessageText& message, std::string_view key,
                          bool rememberCancel);

    int DoModal(); // the answer, also of a message that is not shown

  private:
    std::string m_key;
    bool m_rememberCancel;
};

// Brings back every message that is no longer shown.
void ResetDoNotShowAgainMessages();
