#include "editor/OpenAlloysDb.h"

#include "alloys/AlloyEdits.h"
#include "common/Paths.h"
#include "common/Sha256.h"
#include "editor-resources/Ids.h"
#include "editor/BusyStatus.h"
#include "editor/HandheldDbs.h"

#include <optional>

#include <unistd.h>

namespace Kez {

namespace fs = std::filesystem;

COpenAlloysDb::COpenAlloysDb(const TEditorServices& services) : m_services(services) {}

COpenAlloysDb::~COpenAlloysDb() {
    const CBusyStatus busy(Questions(), IDS_BUSY_CLOSING);
    m_model.reset();
    if (IsWritable() && !m_isLeft)
        CWorkFolder::Remove(m_workingPath);
}

bool COpenAlloysDb::Refuse(const TMessageText& message) const {
    Questions().Tell(message);
    return false;
}

static std::optional<EDbType> ReadDbTypeOfFile(const fs::path& path) {
    AlloysDB db;
    return db.OpenQuickInfo(path) ? std::optional(AlloysDBSpace::GetDbType(db.header.properties)) : std::nullopt;
}

static bool MayBeWritten(const fs::path& path) {
    return !IsReadOnly(path) && access(path.c_str(), W_OK) == 0;
}

void COpenAlloysDb::SetPath(const fs::path& path) {
    m_openedPath = path;
    m_devicePath = ParseHandheldPath(path).value_or("");
    m_path = IsOnHandheld() ? PathFromStored(m_devicePath) : path;
}

bool COpenAlloysDb::Load(const fs::path& file) {
    m_model = std::make_unique<AlloysDB>();
    return m_model->OpenAndLoad(file) || Refuse({IDS_DB_NOT_LOADED, {m_path.string()}});
}

bool COpenAlloysDb::Open(const fs::path& path) {
    const CBusyStatus busy(Questions(), IDS_BUSY_LOADING);
    SetPath(path);
    return (IsOnHandheld() ? FetchFromHandheld() : PrepareLocalFile()) && Load(ModelPath());
}

bool COpenAlloysDb::OpenUnsaved(const TUnsavedCopy& unsaved) {
    const CBusyStatus busy(Questions(), IDS_BUSY_LOADING);
    SetPath(unsaved.owner.path);
    if (!IsOnHandheld()) {
        TResult<CFileLock> lock = CFileLock::Take(m_path);
        if (!lock && lock.Error().code == ERROR_IN_USE)
            return Refuse({IDS_FILE_NOT_OPENED, {m_path.string(), lock.Error().text}});
        if (lock) // else its folder is gone or refuses changes now; they can still be copied into another database
            m_lock = std::move(*lock);
    }
    if (!Load(unsaved.copy))
        return false;
    m_digest = unsaved.owner.digest;
    m_workingPath = unsaved.copy;
    OnChange(CHANGE_CREATED);
    DropNamelessAlloys();
    return true;
}

// A new grade has no name until the user enters it. Where the editor died before, nothing of it is known.
void COpenAlloysDb::DropNamelessAlloys() {
    std::vector<Alloy*> nameless;
    for (const auto& alloy : m_model->alloys)
        if (alloy->name.empty())
            nameless.push_back(alloy.get());
    if (!nameless.empty())
        DeleteAlloys(nameless);
}

// The working copy and the user's file are the same now.
void COpenAlloysDb::SetSavedContent(std::string_view content) {
    m_digest = Sha256(content);
    (void)CWorkFolder::SetOwner(m_workingPath, {m_openedPath, m_digest});
}

bool COpenAlloysDb::FetchFromHandheld() {
    const std::optional<CRapiConnection> device = ConnectHandheld(Questions());
    if (!device)
        return false;
    m_workingPath = m_services.workFolder.MakeTempDbName();
    const TStatus fetched = device->CopyFileFromDevice(m_devicePath, m_workingPath);
    const TResult<std::string> content = fetched ? ReadWholeFile(m_workingPath) : TResult<std::string>(fetched.Error());
    if (!content)
        return Refuse({IDS_HANDHELD_DB_NOT_FETCHED, {m_devicePath, content.Error().text}});
    SetSavedContent(*content);
    return true;
}

bool COpenAlloysDb::SaveToHandheld() {
    const std::optional<CRapiConnection> device = ConnectHandheld(Questions());
    if (!device)
        return false;
    const TStatus saved = device->CopyFileToDevice(m_workingPath, m_devicePath);
    if (!saved)
        return Refuse({IDS_HANDHELD_DB_NOT_SAVED, {m_devicePath, saved.Error().text}});
    if (const TResult<std::string> content = ReadWholeFile(m_workingPath))
        SetSavedContent(*content);
    return true;
}

bool COpenAlloysDb::PrepareLocalFile() {
    if (const TStatus free = FileCanBeOpened(m_path); !free)
        return Refuse({IDS_FILE_NOT_OPENED, {m_path.string(), free.Error().text}});
    const std::optional<EDbType> type = ReadDbTypeOfFile(m_path);
    if (!type)
        return Refuse({IDS_FILE_IS_NO_DB, {m_path.string()}});
    const bool isProtected = type == EDbType::System && !m_services.extendedMode;
    return isProtected || !MayBeWritten(m_path) || MakeWorkingCopy();
}

// Also gives true when no copy could be made but the database may still be opened for reading.
bool COpenAlloysDb::MakeWorkingCopy() {
    TResult<CFileLock> lock = CFileLock::Take(m_path);
    if (!lock && lock.Error().code == ERROR_IN_USE)
        return Refuse({IDS_FILE_NOT_OPENED, {m_path.string(), lock.Error().text}});
    if (!lock)
        return true; // a folder that can only be read
    const fs::path copy = m_services.workFolder.MakeTempDbName();
    const TResult<std::string> content = ReadWholeFile(m_path);
    if (const TStatus copied = content ? ReplaceWholeFile(copy, *content) : TStatus(content.Error()); !copied)
        return Questions().Ask(Harmless({IDS_NO_WORKING_COPY, {m_path.string(), copied.Error().text}}),
                               EButtons::OkCancel) == EAnswer::Ok;
    m_lock = std::move(*lock);
    m_workingPath = copy;
    SetSavedContent(*content);
    return true;
}

bool COpenAlloysDb::Create(const fs::path& path) {
    const CBusyStatus busy(Questions(), IDS_BUSY_CREATING);
    SetPath(path);
    const auto refuse = [&](const TError& error) {
        return Refuse({IDS_FILE_NOT_CREATED, {path.string(), error.text}});
    };
    TResult<CFileLock> lock = CFileLock::Take(path);
    if (!lock)
        return refuse(lock.Error());
    m_lock = std::move(*lock);
    if (FileExists(path)) {
        const TResult<std::string> old = ReadWholeFile(path);
        if (!old)
            return refuse(old.Error());
        if (!MayBeWritten(path))
            return refuse(SystemError(EACCES));
        m_digest = Sha256(*old);
    }

    m_workingPath = m_services.workFolder.MakeTempDbName();
    m_model = std::make_unique<AlloysDB>();
    if (!m_model->Recreate(m_workingPath))
        return Refuse({IDS_DB_NOT_CREATED, {path.string()}});
    (void)CWorkFolder::SetOwner(m_workingPath, {m_openedPath, m_digest});
    return ReportResult(InitNewDatabase(*m_model, EDbType::Custom), CHANGE_CREATED);
}

// A program that knows nothing of locks may have changed the user's file since it was opened. Its version then stays
// beside the new one.
bool COpenAlloysDb::KeepForeignVersion() {
    if (!FileExists(m_path))
        return true;
    const TResult<std::string> found = ReadWholeFile(m_path);
    if (!found)
        return Refuse({IDS_DB_NOT_SAVED, {m_path.string(), found.Error().text}});
    if (Sha256(*found) == m_digest)
        return true;
    fs::path kept;
    for (int number = 1; kept.empty() || FileExists(kept); number++)
        kept = m_path.string() + SafeFormat(".bak%d", number);
    if (!Questions().Confirm(Harmless({IDS_DB_CHANGED_ELSEWHERE, {m_path.string(), kept.filename().string()}})))
        return false;
    const TStatus copied = ReplaceWholeFile(kept, *found);
    return copied || Refuse({IDS_DB_NOT_SAVED, {m_path.string(), copied.Error().text}});
}

bool COpenAlloysDb::Save() {
    if (!IsWritable())
        return true;
    const CBusyStatus busy(Questions(), IDS_BUSY_SAVING);
    if (IsOnHandheld())
        return SaveToHandheld();
    if (!KeepForeignVersion())
        return false;
    const TResult<std::string> content = ReadWholeFile(m_workingPath);
    const TStatus saved = content ? ReplaceWholeFile(m_path, *content) : TStatus(content.Error());
    if (!saved)
        return Refuse({IDS_DB_NOT_SAVED, {m_path.string(), saved.Error().text}});
    SetSavedContent(*content);
    return true;
}

bool COpenAlloysDb::ReportResult(const TStatus& written, int changes) {
    if (written) {
        OnChange(changes);
        return true;
    }
    (void)m_model->UndoChanges();
    return Refuse({IDS_DB_NOT_CHANGED, {written.Error().text}});
}

EDbType COpenAlloysDb::GetDbType() const {
    return AlloysDBSpace::GetDbType(m_model->header.properties);
}

bool COpenAlloysDb::SetDbType(EDbType type) {
    if (!IsWritable())
        return false;
    AlloysDBSpace::SetDbType(m_model->header.properties, type);
    return ReportResult(m_model->WriteHeader(), CHANGE_TYPE);
}

bool COpenAlloysDb::Optimize() {
    if (!IsWritable())
        return false;
    const CBusyStatus busy(Questions(), IDS_BUSY_OPTIMIZING);
    return ReportResult(OptimizeAlloysDB(*m_model, true), CHANGE_OPTIMIZED);
}

Alloy* COpenAlloysDb::NewAlloy() {
    if (!IsWritable())
        return nullptr;
    Alloy* alloy = m_model->alloys.AddNew();
    return ReportResult(m_model->StoreAlloys(), CHANGE_ALLOY_ADDED) ? alloy : nullptr;
}

bool COpenAlloysDb::DeleteAlloys(const std::vector<Alloy*>& alloys) {
    if (!IsWritable())
        return false;
    for (Alloy* alloy : alloys)
        m_model->alloys.Remove(*alloy);
    return ReportResult(m_model->StoreAlloys(), CHANGE_ALLOYS_DELETED);
}

bool COpenAlloysDb::DeleteStandards(const std::vector<Standard*>& standards) {
    if (!IsWritable())
        return false;
    for (Standard* standard : standards)
        m_model->standards.Remove(*standard);
    return ReportResult(m_model->StoreStandards(), CHANGE_STANDARDS_DELETED);
}

bool COpenAlloysDb::BeginEdit(CPendingEditHolder& holder) {
    if (m_holder || !IsWritable())
        return false;
    m_holder = &holder;
    return true;
}

bool COpenAlloysDb::ResolvePendingEdits(bool discard) {
    if (!m_holder)
        return true;
    const CBusyStatus busy(Questions(), discard ? IDS_BUSY_DISCARDING : IDS_BUSY_APPLYING);
    if (!m_holder->ApplyOrDiscard(discard))
        return false;
    m_holder = nullptr;
    if (m_observer)
        m_observer->AfterEdit(discard);
    return true;
}

} // namespace Kez
