#include "editor/ui/KezDocuments.h"

#include "editor-resources/KezRes.h"
#include "editor/DbReport.h"
#include "editor/ui/HandheldDbDialog.h"
#include "editor/ui/MainFrame.h"
#include "platform/ui/Application.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/QtText.h"
#include "platform/ui/SafeFileDialog.h"

#include <QScopedValueRollback>

namespace Kez {

static void ShowProperties(const COpenAlloysDb& db) {
    CDialog dialog(142, Application().MainWindow());
    dialog.setWindowTitle(QtText(SafeFormat(LoadText(199), db.FilePath().filename().string())));
    dialog.SetText(1000, BuildDbPropertiesReport(db));
    dialog.DoModal();
}

CKezDocuments::CKezDocuments(CMainFrame& frame, CRecentFiles& recentFiles, const TEditorServices& services)
    : CDocuments(ELimit::One, recentFiles), m_frame(frame), m_recentFiles(recentFiles), m_services(services) {
    const auto db = [this] {
        const auto* document = static_cast<CKezDoc*>(ActiveDocument());
        return document ? document->Db() : nullptr; // none while the program ends
    };
    const auto isOpen = [db] { return db() != nullptr; };
    OnCommand(ID_FILE_OPEN, [this] { AskAndOpen(false); });
    OnCommand(ID_NEW_DB, [this] { AskAndOpen(true); });
    OnCommand(ID_OPEN_FROM_HANDHELD, [this] { OpenFromHandheld(); });
    OnCommand(
        ID_CLOSE_DB, [this] { CloseDocument(*ActiveDocument()); }, isOpen);
    OnCommand(
        ID_DB_PROPERTIES, [db] { ShowProperties(*db()); }, isOpen);
    m_frame.SetDocuments(this);
    NewDocument();
}

CKezDocuments::~CKezDocuments() {
    m_frame.ShowDocument(nullptr);
    m_frame.SetDocuments(nullptr);
}

std::unique_ptr<CDocument> CKezDocuments::MakeDocument() {
    return std::make_unique<CKezDoc>(m_services, m_recentFiles, m_create);
}

void CKezDocuments::ShowDocument(CDocument& document) {
    m_frame.ShowDocument(static_cast<CKezDoc*>(&document));
}

void CKezDocuments::CloseWindows(CDocument&) {
    m_frame.ShowDocument(nullptr);
}

void CKezDocuments::AskAndOpen(bool create) {
    static constexpr const char* Section = "Settings";
    const char* folder = create ? "LastCreateDir" : "LastOpenDir";
    const char* filter = create ? "LastCreateFilter" : "LastOpenFilter";
    CSettings& settings = Application().Settings();
    CSafeFileDialog dialog(create ? EFileDialog::Save : EFileDialog::Open, LoadText(140), {}, LoadText(139), &m_frame);
    dialog.SetTitle(LoadText(create ? 138 : 137));
    dialog.SetFolder(settings.GetText(Section, folder));
    dialog.SetFilterIndex(settings.GetInt(Section, filter, 1));
    if (dialog.DoModal() != IDOK)
        return;
    (void)settings.SetText(Section, folder, dialog.GetPathName().parent_path().string());
    (void)settings.SetInt(Section, filter, dialog.GetFilterIndex());
    if (create && FindDocument(dialog.GetPathName()) && !CloseDocument(*ActiveDocument()))
        return; // the new one would take the place of the open one
    const QScopedValueRollback mode(m_create, create);
    OpenDocument(dialog.GetPathName());
}

void CKezDocuments::OpenFromHandheld() {
    const std::vector<THandheldDb> found = FindHandheldDbs(Application().Questions());
    size_t chosen = 0;
    if (found.size() > 1) {
        CHandheldDbDialog dialog(&m_frame, found);
        chosen = dialog.DoModal() == IDOK ? dialog.GetChosen() : found.size();
    }
    if (chosen < found.size())
        OpenDocument(MakeHandheldPath(found[chosen].path));
}

} // namespace Kez
