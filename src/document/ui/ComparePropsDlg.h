#pragma once

#include "document/ComparePropsEdit.h"
#include "platform/ui/Dialog.h"
#include "services/Services.h"

class CColorButton;
class CHotEdit;
class QTreeWidget;
class QTreeWidgetItem;

// Name, colour and style of one entry of a comparison, and the factors of a combination. It changes no document.
class CComparePropsDlg : public CDialog {
  public:
    // With EEntryId::None, of a new combination.
    CComparePropsDlg(const TServices& services, const CComparison& comparison, EEntryId entry, QWidget* parent);

    TCompareProperties Result() const { return m_edit.Result(); }

  protected:
    void DoDataExchange(CDataExchange& exchange) override;
    void OnOK() override;
    void OnCancel() override;
    void resizeEvent(QResizeEvent* event) override;

  private:
    void SetUpList();
    void FillList();
    void OnFactorEdited(QTreeWidgetItem& item);
    void StoreLayout();

    TServices m_services;
    CComparePropsEdit m_edit;
    CColorButton* m_colour;
    QTreeWidget* m_list;
    CHotEdit* m_factorField;
    bool m_factorRefused = false; // until the user has been told
};
