#include "editor/ui/KezApp.h"

#include "common/Paths.h"
#include "editor-resources/KezRes.h"
#include "platform/ui/Application.h"
#include "platform/ui/QtText.h"

#include <QApplication>
#include <QDesktopServices>
#include <QStandardPaths>
#include <QUrl>

namespace Kez {

namespace fs = std::filesystem;

static constexpr int BUILD_NUMBER = 106;
static constexpr const char* SECTION = "Settings";

std::string SettingsRoot() {
    return "Software\\Tornhale\\" + std::string(KezGetResourceInstance().Text(IDS_SETTINGS_NAME));
}

// An installation gives its users all rights by a setting or by a file.
static int ReadMode() {
    const bool hasRights =
        Application().Settings().GetInt(SECTION, "Kez Rights") != 0 || FileExists(ProgramFolder() / "Kez Rights.txt");
    return hasRights ? EXTENDED_MODE : NORMAL_MODE;
}

// Not among the caches, which the user may clear: it can hold work that is not saved.
static fs::path WorkFolders() {
    const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    return fs::path(data.toStdString()) / "Tornhale" / "Kez";
}

static void ShowAbout(int mode) {
    const std::string date = __DATE__;
    const std::string notice = SafeFormat(LoadText(IDS_COPYRIGHT), std::stoi(date.substr(date.size() - 4)));
    const std::string text = SafeFormat("%s\n\n%s\n\n%s #%d. %s %s.", Application().Name(), notice,
                                        LoadText(IDS_ABOUT_BUILD), BUILD_NUMBER, LoadText(IDS_ABOUT_BUILD_DATE), date);
    Application().Questions().Tell({0, {text}, EIcon::None, IDS_ABOUT_TITLE, mode});
}

CKezApp::CKezApp(const fs::path& database)
    : m_mode(ReadMode()), m_workFolder(WorkFolders()), m_recentFiles(Application().Settings(), 4) {
    Application().Help().SetFolder(ProgramFolder() / "Kez Help");
    m_frame = std::make_unique<CMainFrame>(m_mode);
    m_frame->OnCommand(ID_APP_ABOUT, [mode = m_mode] { ShowAbout(mode); });
    m_frame->OnCommand(
        ID_WEB_SITE, [] { QDesktopServices::openUrl(QUrl(QtText(LoadText(IDS_WEB_SITE_ADDRESS)))); },
        [] { return !LoadText(IDS_WEB_SITE_ADDRESS).empty(); });

    const TEditorServices services = {Application().Questions(), m_workFolder, m_mode == EXTENDED_MODE};
    m_documents = std::make_unique<CKezDocuments>(*m_frame, m_recentFiles, services);
    const auto openFirst = [this, database] {
        m_documents->OfferUnsavedCopies();
        if (!database.empty())
            m_documents->OpenDocument(database);
    };
    QMetaObject::invokeMethod(m_frame.get(), openFirst, Qt::QueuedConnection);
}

void CKezApp::KeepUnsavedChanges() {
    const auto* document = static_cast<CKezDoc*>(m_documents->ActiveDocument());
    COpenAlloysDb* db = document ? document->Db() : nullptr;
    if (!db)
        return;
    // What has been typed counts too if it can be applied, but not under a dialog, which may be working on it.
    if (!QApplication::activeModalWidget())
        db->ResolvePendingEdits(false);
    if (document->IsModified())
        db->LeaveUnsaved();
}

} // namespace Kez
