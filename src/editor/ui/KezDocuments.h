#pragma once

#include "editor/KezDoc.h"
#include "platform/ui/Documents.h"

namespace Kez {

class CMainFrame;

// The open database in the main window, and the commands that open another one.
class CKezDocuments : public CDocuments {
  public:
    CKezDocuments(CMainFrame& frame, CRecentFiles& recentFiles, const TEditorServices& services);
    ~CKezDocuments() override;

    // Asks about the changes that earlier runs of the editor have not saved. At most one database is opened; the user
    // is asked about the others at the next start.
    void OfferUnsavedCopies();

  protected:
    std::unique_ptr<CDocument> MakeDocument() override;
    void ShowDocument(CDocument& document) override;
    void CloseWindows(CDocument& document) override;

  private:
    void AskAndOpen(bool create);
    void OpenFromHandheld();

    CMainFrame& m_frame;
    CRecentFiles& m_recentFiles;
    TEditorServices m_services;
    CKezDoc::TOpen m_open = &COpenAlloysDb::Open;
};

} // namespace Kez
