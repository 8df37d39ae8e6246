#pragma once

#include "alloys/AlloysDB.h"
#include "editor/WorkFolder.h"
#include "platform/Questions.h"

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

namespace Kez {

using namespace AlloysDBSpace;

// Flags that say what has changed in a database. They can be combined.
enum EChange {
    CHANGE_CREATED = 1,
    CHANGE_TYPE = 2,
    CHANGE_OPTIMIZED = 4,
    CHANGE_ALLOY_ADDED = 8,
    CHANGE_ALLOY = 16,
    CHANGE_ALLOYS_DELETED = 32,
    CHANGE_STANDARD_ADDED = 64,
    CHANGE_STANDARD = 128,
    CHANGE_STANDARDS_DELETED = 256,
    CHANGE_COUNTRY_ADDED = 512,
    CHANGE_PASTED = 728,
};

// What the databases of one run of the editor share.
struct TEditorServices {
    CQuestions& questions;
    CWorkFolder& workFolder;
    bool extendedMode; // the system's own databases may be changed
};

// A window that holds input which the user has typed but not yet applied.
class CPendingEditHolder {
  public:
    virtual ~CPendingEditHolder() = default;
    // Gives false when the input cannot be applied. The user has then been told why, and the input stays.
    virtual bool ApplyOrDiscard(bool discard) = 0;
};

// Is told after pending input has been applied or discarded.
class CPendingEditObserver {
  public:
    virtual ~CPendingEditObserver() = default;
    virtual void AfterEdit(bool discarded) = 0;
};

// One alloys database under the user's hands. Changes go into a working copy; Save puts it in the place of the user's
// file, which other programs meanwhile find in use. A database that may not be changed is read where it lies; one on a
// handheld analyser is fetched and brought back.
//
// Operations that give false or null have failed or were refused: the user knows, and the database is as it was.
class COpenAlloysDb {
  public:
    explicit COpenAlloysDb(const TEditorServices& services);
    virtual ~COpenAlloysDb();

    // Call one of these, once. The file of a new database is made by the first Save.
    bool Open(const std::filesystem::path& path);
    bool Create(const std::filesystem::path& path);
    bool OpenUnsaved(const TUnsavedCopy& unsaved); // as an earlier run of the editor has left it
    bool Save();
    // The working copy outlives this object, for the next run of the editor.
    void LeaveUnsaved() { m_isLeft = true; }

    AlloysDB& Model() const { return *m_model; }
    CQuestions& Questions() const { return m_services.questions; }
    const std::filesystem::path& FilePath() const { return m_path; } // on the device, when it is there
    bool IsOnHandheld() const { return !m_devicePath.empty(); }
    // The file behind the model: the working copy if there is one, else the user's file.
    const std::filesystem::path& ModelPath() const { return m_workingPath.empty() ? m_path : m_workingPath; }
    bool IsWritable() const { return !m_workingPath.empty(); }

    EDbType GetDbType() const;
    bool SetDbType(EDbType type);
    bool Optimize(); // also removes unused standards and countries
    Alloy* NewAlloy();
    bool DeleteAlloys(const std::vector<Alloy*>& alloys);
    bool DeleteStandards(const std::vector<Standard*>& standards);

    // Every write passes its status here. A success is announced as a change. After a failure the user is told and the
    // model is reloaded from the file.
    bool ReportResult(const TStatus& written, int changes);

    // Registers the holder of pending input. Gives false when there already is one or the database is read-only.
    bool BeginEdit(CPendingEditHolder& holder);
    bool HasPendingEdits() const { return m_holder; }
    // Applies or discards the pending input, and gives true when none is left. Operations that need the complete
    // database call this first.
    bool ResolvePendingEdits(bool discard);
    void SetObserver(CPendingEditObserver* observer) { m_observer = observer; }

  protected:
    virtual void OnChange(int /*changes*/) {}

  private:
    bool Refuse(const TMessageText& message) const;
    bool FetchFromHandheld();
    bool SaveToHandheld();
    bool PrepareLocalFile();
    bool MakeWorkingCopy();
    bool KeepForeignVersion();
    void SetPath(const std::filesystem::path& path);
    void DropNamelessAlloys();
    void SetSavedContent(std::string_view content);
    bool Load(const std::filesystem::path& file);

    TEditorServices m_services;
    std::filesystem::path m_openedPath; // as it was given
    std::filesystem::path m_path;
    std::string m_devicePath;            // of a database on the handheld
    std::filesystem::path m_workingPath; // empty: nothing may be changed
    std::string m_digest;                // of the user's file as this program knows it; empty: there was none
    bool m_isLeft = false;
    CFileLock m_lock;
    std::unique_ptr<AlloysDB> m_model;
    CPendingEditHolder* m_holder = nullptr;
    CPendingEditObserver* m_observer = nullptr;
};

} // namespace Kez
