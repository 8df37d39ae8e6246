#pragma once

#include "platform/ui/Dialog.h"

// A warning with a check box whose state the caller reads afterwards. It ends by its button only.
class CCustomWarningDlg : public CDialog {
    Q_OBJECT

  public:
    CCustomWarningDlg(std::string_view message, QWidget* parent);

    bool IsBoxChecked() const { return IsChecked(15042); }

  protected:
    void OnCancel() override {}
};

// A message with a box that keeps it from being shown again; its answer is then given without asking. The settings
// remember both under the message's key.
class CDoNotShowAgainDialog : public CDialog {
    Q_OBJECT

  public:
    // The template has the controls 1248 (icon), 1249 (message) and 1250 (box). A Cancel is remembered only on demand.
    CDoNotShowAgainDialog(QWidget* parent, int id, const TMessageText& message, std::string_view key,
                          bool rememberCancel);

    int DoModal(); // the answer, also of a message that is not shown

  private:
    std::string m_key;
    bool m_rememberCancel;
};

// Brings back every message that is no longer shown.
void ResetDoNotShowAgainMessages();
