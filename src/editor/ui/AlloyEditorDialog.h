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

    // Shows an alloy, or empty fields for null. Pending input must have been applied or discarded before.
    void LoadAlloy(COpenAlloysDb* db, Alloy* alloy);
    // Notes that the fields hold input which is not applied yet.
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
