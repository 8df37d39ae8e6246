#pragma once

#include "common/ui/AutoListView.h"
#include "editor/DbLists.h"
#include "editor/OpenAlloysDb.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/DialogLayout.h"

namespace Kez {

// The standards of a database, to be added to an alloy, made, changed and deleted.
class CStandardsDialog : public CDialog {
    Q_OBJECT

  public:
    CStandardsDialog(QWidget* parent, COpenAlloysDb& db);
    ~CStandardsDialog() override;

  Q_SIGNALS:
    void Added(const std::string& name);

  private:
    // Applies what was typed before. Standards that this makes join the list.
    bool ApplyEdits();
    void OnAdd();
    void OnNew();
    void OnChangeStandard();
    void OnDelete();
    void UpdateButtons();

    COpenAlloysDb& m_db;
    CStandardListData m_standards;
    CAutoListView* m_list;
    CDialogLayout m_layout;
};

} // namespace Kez
