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
    CDialog dialog(IDD_DB_PROPERTIES, Application().MainWindow());
    dialog.setWindowTitle(QtText(SafeFormat(LoadText(IDS_PROPERTIES_TITLE), db.FilePath().filename().string())));
    dialog.SetText(IDC_DB_PROPERTIES_TEXT, BuildDbPropertiesReport(db));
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
    return std::make_unique<CKezDoc>(m_services, m_recentFiles, m_open);
}

void CKezDocuments::ShowDocument(CDocument& document) {
    m_frame.ShowDocument(static_cast<CKezDoc*>(&document));
}

void CKezDocuments::CloseWindows(CDocument&) {
    m_frame.ShowDocument(nullptr);
}

void CKezDocuments::AskAndOpen(bool create) {
    static constexpr const char* SECTION = "Settings";
    const char* folder = create ? "LastCreateDir" : "LastOpenDir";
    const char* filter = create ? "LastCreateFilter" : "LastOpenFilter";
    CSettings& settings = Application().Settings();
    CSafeFileDialog dialog(create ? EFileDialog::Save : EFileDialog::Open, LoadText(IDS_DB_FILE_EXTENSION), {},
                           LoadText(IDS_DB_FILE_FILTER), &m_frame);
    dialog.SetTitle(LoadText(create ? IDS_CREATE_DB_TITLE : IDS_OPEN_DB_TITLE));
    dialog.SetFolder(settings.GetText(SECTION, folder));
    dialog.SetFilterIndex(settings.GetInt(SECTION, filter, 1));
    if (dialog.DoModal() != IDOK)
        return;
    if (create && FindDocument(dialog.GetPathName()) && !CloseDocument(*ActiveDocument()))
        return; // the new one would take the place of the open one
    const QScopedValueRollback<CKezDoc::TOpen> mode(m_open, create ? &COpenAlloysDb::Create : &COpenAlloysDb::Open);
    if (!OpenDocument(dialog.GetPathName()))
        return; // the next one does not begin in a folder that has refused this one
    (void)settings.SetText(SECTION, folder, dialog.GetPathName().parent_path().string());
    (void)settings.SetInt(SECTION, filter, dialog.GetFilterIndex());
}

void CKezDocuments::OfferUnsavedCopies() {
    enum EChoice { OPEN, DISCARD, LATER };
    for (const TUnsavedCopy& unsaved : m_services.workFolder.UnsavedCopies()) {
        const int choice = m_services.questions.Choose(
            {IDS_UNSAVED_CHANGES_FOUND, {unsaved.owner.path.string()}, EIcon::Question},
            {IDS_OPEN_UNSAVED_CHANGES, IDS_DISCARD_UNSAVED_CHANGES, IDS_UNSAVED_CHANGES_LATER});
        if (choice == DISCARD)
            CWorkFolder::Remove(unsaved.copy);
        if (choice != OPEN)
            continue;
        const QScopedValueRollback<CKezDoc::TOpen> mode(
            m_open, [&](COpenAlloysDb& db, const std::filesystem::path&) { return db.OpenUnsaved(unsaved); });
        OpenDocument(unsaved.owner.path);
        return;
    }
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
