#include "editor/KezDoc.h"

#include "common/TextLists.h"
#include "editor-resources/KezRes.h"

namespace Kez {

void CKezDocDb::OnChange(int changes) {
    m_document.SetModifiedFlag();
    m_document.UpdateAllViews(changes);
}

CKezDoc::CKezDoc(const TEditorServices& services, CRecentFiles& recentFiles, TOpen open)
    : CDocument(services.questions, recentFiles), m_services(services), m_open(std::move(open)) {
    OnCommand(
        ID_FILE_SAVE, [this] { DoSave(GetPathName()); },
        [this] { return m_db && (m_db->HasPendingEdits() || IsModified()); });
    OnCommand(
        ID_OPTIMIZE, [this] { m_db->Optimize(); }, [this] { return m_db && m_db->IsWritable(); });
    OnMark(ID_MARK_SYSTEM, EDbType::System);
    OnMark(ID_MARK_CUSTOM, EDbType::Custom);
}

void CKezDoc::OnMark(int command, EDbType type) {
    OnCommand(
        command, [this, type] { m_db->SetDbType(type); },
        [this, type] {
            return TCommandState{.enabled = m_db && m_db->IsWritable() && m_services.extendedMode,
                                 .checked = m_db && m_db->GetDbType() == type};
        });
}

bool CKezDoc::OnNewDocument() {
    SetTitle(SplitStringList(LoadText(NORMAL_MODE), "\n")[1]);
    return true;
}

void CKezDoc::SetPathName(const std::filesystem::path& path, bool addToRecentFiles) {
    CDocument::SetPathName(path, addToRecentFiles);
    if (m_db && m_db->IsOnHandheld())
        SetTitle(SafeFormat(LoadText(IDS_TITLE_ON_HANDHELD), m_db->FilePath().filename().string()));
    else if (m_db && !m_db->IsWritable())
        SetTitle(SafeFormat(LoadText(IDS_TITLE_READ_ONLY), GetTitle()));
}

bool CKezDoc::OnOpenDocument(const std::filesystem::path& path) {
    auto db = std::make_unique<CKezDocDb>(m_services, *this);
    if (!m_open(*db, path))
        return false;
    m_db = std::move(db);
    return true;
}

bool CKezDoc::OnSaveDocument(const std::filesystem::path&) {
    return m_db && m_db->Optimize() && m_db->Save();
}

bool CKezDoc::DoSave(const std::filesystem::path& path) {
    return m_db && m_db->ResolvePendingEdits(false) && CDocument::DoSave(path);
}

bool CKezDoc::SaveModified() {
    return (!m_db || m_db->ResolvePendingEdits(false)) && CDocument::SaveModified();
}

} // namespace Kez
