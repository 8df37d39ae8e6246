#pragma once

#include "platform/ui/Dialog.h"
#include "reports/UserFieldsEditor.h"
#include "services/Services.h"

class QTreeWidget;

// Defines the fields that a product's reports have for each sample. A field whose name cannot stand cannot be left.
class CUserFieldsDataDialog : public CDialog {
  public:
    CUserFieldsDataDialog(QWidget* parent, const TServices& services, std::string productName,
                          TUserFields& definitions);

  protected:
    bool OnInitDialog() override;
    void OnOK() override;

  private:
    void ShowDefinitions();
    void ShowField();
    void UpdateButtons();
    // False when the user has been shown a fault.
    bool StoreField();
    void FollowSelection();

    void Add();
    void Move(int direction);
    void Replace(TUserFields definitions);
    std::optional<std::filesystem::path> AskFile(bool toSave);
    void Export();
    void Import();

    TServices m_services;
    std::string m_productName;
    TUserFields& m_definitions;
    CUserFieldsEditor m_editor;
    QTreeWidget& m_list;
};

// Asks for the right to change products first. False leaves the definitions as they were.
bool ShowUserFieldsDialog(QWidget* parent, const TServices& services, std::string productName,
                          TUserFields& definitions);
