#pragma once

#include "platform/ui/Dialog.h"
#include "services/AccessRights.h"
#include "services/Services.h"

// The TPasswordPrompt of the running program.
std::optional<std::string> AskPassword(int promptText, EPasswordPrompt prompt);

// Asks for the master password, every time, and then runs the editor.
void EditPasswords(const TServices& services, QWidget* parent);

// Sets all passwords anew. It closes with OK only when they are saved.
class CEditPswdDialog : public CDialog {
  public:
    CEditPswdDialog(const TServices& services, QWidget* parent);

  protected:
    bool OnInitDialog() override;
    void OnOK() override;

  private:
    void UpdateControls();
    std::optional<TPasswords> ReadPasswords();

    TServices m_services;
};
