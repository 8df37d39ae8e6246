#pragma once

#include "editor/KezDoc.h"
#include "platform/ui/FrameWindow.h"

class QLabel;
class QSplitter;

namespace Kez {

class CAlloyEditorDialog;
class CKezView;

// The editor's main window: the list of alloys above, the one that is edited below.
class CMainFrame : public CFrameWindow {
    Q_OBJECT

  public:
    explicit CMainFrame(int mode);
    ~CMainFrame() override;

    void ShowDocument(CKezDoc* document); // null: none

  protected:
    CCommandTarget* ActiveView() const override;
    void OnIdle() override;

  private:
    std::string m_title;
    QLabel* m_counts;
    QSplitter* m_splitter;
    CAlloyEditorDialog* m_editor;
    CKezView* m_view;
    CKezDoc* m_document = nullptr;
};

} // namespace Kez
