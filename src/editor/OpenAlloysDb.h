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

// What has changed in a database. Several may come as one sum.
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

// Who holds what the user has typed and not applied.
class CPendingEditHolder {
  public:
    virtual ~CPendingEditHolder() = default;
    // False: it cannot be applied, the user knows why, and it stays.
    virtual bool ApplyOrDiscard(bool discard) = 0;
};

// Who follows what becomes of it.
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

    // Once, one of both. The file of a new database comes into being with the first Save.
    bool Open(const std::filesystem::path& path);
    bool Create(const std::filesystem::path& path);
    bool Save();

    AlloysDB& Model() const { return *m_model; }
    CQuestions& Questions() const { return m_services.questions; }
    const std::filesystem::path& FilePath() const { return m_path; } // on the device, when it is there
    bool IsOnHandheld() const { return !m_devicePath.empty(); }
    // The file that holds the changes too.
    const std::filesystem::path& ModelPath() const { return m_workingPath.empty() ? m_path : m_workingPath; }
    bool IsWritable() const { return !m_workingPath.empty(); }

    EDbType GetDbType() const;
    bool SetDbType(EDbType type);
    bool Optimize(); // without standards and countries that nobody needs
    Alloy* NewAlloy();
    bool DeleteAlloys(const std::vector<Alloy*>& alloys);
    bool DeleteStandards(const std::vector<Standard*>& standards);

    // Every write ends here: a change is announced; after a failure the model gives up what it could not write.
    bool ReportResult(const TStatus& written, int changes);

    // One holder at a time; false when there is one, or nothing may be changed.
    bool BeginEdit(CPendingEditHolder& holder);
    bool HasPendingEdits() const { return m_holder; }
    // True also when there are none. Whatever depends on the database being complete applies them first.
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

    TEditorServices m_services;
    std::filesystem::path m_path;
    std::string m_devicePath;            // of a database on the handheld
    std::filesystem::path m_workingPath; // empty: nothing may be changed
    std::string m_digest;                // of the user's file as this program knows it; empty: there was none
    CFileLock m_lock;
    std::unique_ptr<AlloysDB> m_model;
    CPendingEditHolder* m_holder = nullptr;
    CPendingEditObserver* m_observer = nullptr;
};

} // namespace Kez
