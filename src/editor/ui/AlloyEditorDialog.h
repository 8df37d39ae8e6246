#pragma once

#include "editor/OpenAlloysDb.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/DialogLayout.h"

namespace Kez {

// The pane in which one alloy is edited. What is typed waits in its fields until it is applied or discarded.
class CAlloyEditorDialog : public CDialog, public CPendingEditHolder {
    Q_OBJECT

  public:
    explicit CAlloyEditorDialog(QWidget* parent = nullptr);

    // Null: nothing to edit. Pending edits are resolved before.
    void LoadAlloy(COpenAlloysDb* db, Alloy* alloy);
    // The fields hold something that is not applied.
    void MarkChanged();

    bool ApplyOrDiscard(bool discard) override;

  Q_SIGNALS:
    void Left(); // the user goes back to the list

  protected:
    void OnCancel() override;

  private:
    void FillFields();
    void AppendLine(int field, std::string_view line);
    void OnElements();
    void OnStandards();
    Standard* AskNewStandard(const std::string& name);

    COpenAlloysDb* m_db = nullptr;
    Alloy* m_alloy = nullptr;
    CDialogLayout m_layout;
};

} // namespace Kez
