#pragma once

#include "editor/ui/KezDocuments.h"
#include "editor/ui/MainFrame.h"

#include <filesystem>

namespace Kez {

// The running editor: what its windows need, and the main window. The application object exists before it.
class CKezApp {
  public:
    CKezApp();

    CMainFrame& MainFrame() { return *m_frame; }
    CDocuments& Documents() { return *m_documents; }

    // For an end without questions: the next start offers what is not saved.
    void KeepUnsavedChanges();

  private:
    int m_mode; // EMode
    CWorkFolder m_workFolder;
    CRecentFiles m_recentFiles;
    std::unique_ptr<CMainFrame> m_frame;
    std::unique_ptr<CKezDocuments> m_documents;
};

// Where the editor keeps its settings.
std::string SettingsRoot();

} // namespace Kez
