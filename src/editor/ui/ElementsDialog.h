#pragma once

#include "common/ui/AutoListView.h"
#include "editor/DbLists.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/DialogLayout.h"

namespace Kez {

// The elements of a database, to be added to a composition as lines that the user completes.
class CElementsDialog : public CDialog {
    Q_OBJECT

  public:
    CElementsDialog(QWidget* parent, const AlloysDB& db);
    ~CElementsDialog() override;

  Q_SIGNALS:
    void Added(const std::string& line);

  private:
    void OnAdd();

    CElementListData m_elements;
    CAutoListView* m_list;
    CDialogLayout m_layout;
};

} // namespace Kez
