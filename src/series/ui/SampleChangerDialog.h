#pragma once

#include "platform/ui/Dialog.h"
#include "series/SampleChanger.h"
#include "series/ui/RunControls.h"

class CHotEdit;

// Asks which positions of the changer hold samples, and what becomes of their measurements. After IDOK the set-up is
// in the user's settings.
class CSampleChangerDialog : public CDialog {
  public:
    CSampleChangerDialog(QWidget* parent, const TServices& services);

  protected:
    bool OnInitDialog() override;
    void OnOK() override;
    void changeEvent(QEvent* event) override;

  private:
    TSampleChangerSetup DefaultSetup() const;
    void FillList(const TSampleChangerSetup& setup);
    // None after the user was shown what is wrong.
    std::optional<TSampleChangerSetup> ReadControls();
    void UpdatePasteButton();
    void UpdateCheckedCount();

    template<class TVisit>
    void ForEachUsableRow(TVisit visit);
    void EditCell(QTreeWidgetItem* row, int column);
    void ApplyTemplate();
    void Paste();

    const TServices& m_services;
    QTreeWidget& m_list;
    CHotEdit* m_editor; // the list's
    CRunOptionControls m_runOptions;
    std::string m_countFormat;
};
