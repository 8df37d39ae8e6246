#pragma once

#include "editor/ui/KezDocuments.h"
#include "editor/ui/MainFrame.h"

#include <filesystem>

namespace Kez {

// The running editor: what its windows need, and the main window. The application object exists before it.
class CKezApp {
  public:
    // Opens the database, if it is given one, when the user has seen the window and decided about what earlier runs
    // have not saved: that may be changes to this very database.
    explicit CKezApp(const std::filesystem::path& database = {});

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
