#pragma once

#include "common/ui/AutoListView.h"
#include "editor/FindAlloy.h"
#include "editor/KezDoc.h"

namespace Kez {

class CAlloyEditorDialog;

// The list of all alloys of the open database, with the commands on alloys. The one that is selected alone is in the
// editor.
class CKezView : public CAutoListView, public CCommandTarget, public CDocumentView, public CPendingEditObserver {
    Q_OBJECT

  public:
    explicit CKezView(CAlloyEditorDialog& editor, QWidget* parent = nullptr);
    ~CKezView() override;

    void SetDocument(CKezDoc* document); // null: none
    void OnUpdate(int changes) override;
    void AfterEdit(bool discarded) override;

    std::string CountText() const; // how many alloys there are, or are selected

  protected:
    void mouseDoubleClickEvent(QMouseEvent* event) override;

  private:
    COpenAlloysDb* Db() const { return m_document ? m_document->Db() : nullptr; }
    bool IsWritable() const { return Db() && Db()->IsWritable(); }
    bool ApplyEdits() { return Db()->ResolvePendingEdits(false); }
    std::vector<Alloy*> SelectedAlloys() const;
    // Loads the selected alloy into the editor and updates the counts. When pending input cannot be applied, the former
    // selection is restored.
    void TakeSelection();
    void ShowRows(const std::vector<Alloy*>& added); // at the end, selected

    void OnNewAlloy();
    void DeleteAlloys(const std::vector<Alloy*>& alloys);
    void OnDelete();
    bool OnCopy();
    void OnCut();
    void OnPaste();
    void OnFind(int command);
    void FindAlloy(int direction, bool all);
    void ExportCsv();

    CAlloyEditorDialog& m_editor;
    CKezDoc* m_document = nullptr;
    CAlloyListData m_alloys;
    size_t m_selected = 0;
    Alloy* m_current = nullptr; // in the editor
    Alloy* m_new = nullptr;     // not applied yet: discarding deletes it
    bool m_selectionWaits = false;
    bool m_canPaste = false;
    TFindAlloySettings m_find;
    bool m_hasSearched = false; // in this run
};

} // namespace Kez
