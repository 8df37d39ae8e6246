#pragma once

#include "platform/ui/Dialog.h"
#include "reports/StandardsEditor.h"
#include "services/Services.h"

class CHotEdit;
class CProduct;
class QTreeWidget;

// Where users keep the specification standards, and choose the one that judges the results of a product. Until OK
// neither the store nor a product or file changes.
class CCStdManagerDialog : public CDialog {
  public:
    CCStdManagerDialog(QWidget* parent, const TServices& services, CSpecStandardStore& store, CProduct& product);

  protected:
    bool OnInitDialog() override;
    void OnOK() override;

  private:
    enum EMarkingColumn { COLUMN_CASE, COLUMN_MARKING };

    void ConnectEditors();
    void ShowStandards();
    void ShowStandard();
    void ShowLimits();
    void ShowChoice();
    // False when there is a fault, which the user is shown.
    bool Accept(const std::optional<CStandardsEditor::TFault>& fault);
    void FinishEditing();
    void FollowSelection();

    void Add();
    void Delete();
    void Rename(const std::string& title);
    void ChooseLimitElements();
    void UpdateProducts();

    TServices m_services;
    CSpecStandardStore& m_store;
    CProduct& m_product;
    CStandardsEditor m_editor;
    QTreeWidget& m_standards;
    QTreeWidget& m_limits;
    QTreeWidget& m_markings;
    // They belong to their lists.
    CHotEdit* m_titleEditor;
    CHotEdit* m_limitEditor;
    CHotEdit* m_markingEditor;
};

// Asks for the right to change products first. True after OK.
bool RunStandardsManager(QWidget* parent, const TServices& services, CSpecStandardStore& store, CProduct& product);
