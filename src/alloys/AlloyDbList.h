#pragma once

#include "alloys/AlloyRecognizer.h"
#include "common/PropertyStore.h"
#include "platform/Files.h"
#include "platform/Questions.h"

#include <filesystem>
#include <memory>
#include <set>
#include <string>
#include <tuple>
#include <vector>

// How a product wants its grades recognised; kept in the product's own settings.
struct TAlloyRecognitionSettings {
    bool enabled = true;
    EDeviation algorithm = EDeviation::Weighted;
    std::vector<std::string> skippedDatabases; // by name
};

TAlloyRecognitionSettings LoadAlloyRecognitionSettings(const CPropertyStore& productSettings);
void SaveAlloyRecognitionSettings(const TAlloyRecognitionSettings& settings, CPropertyStore& productSettings);

// One database file of the alloys folder. It is read when it is first needed and stays locked while it is loaded. The
// lock also keeps the rest of this program out, so get a database through AlloyDbList::FindByPath instead of opening
// its file.
class AlloyDbDescriptor {
  public:
    enum class EKind { System = -3, Custom = -2, ProductSamples = -1, Other = 0 };

    explicit AlloyDbDescriptor(std::filesystem::path path);

    const std::filesystem::path& Path() const { return m_path; }
    const std::string& Name() const { return m_name; } // the file's, without its extension
    const std::string& DisplayName() const { return m_displayName; }
    EKind Kind() const { return m_kind; }

    // Drops what was read of the file when it was replaced or changed since. The lock does not keep others from that. A
    // file that cannot be reached counts as unchanged.
    void ForgetFormerFile();
    // The error is the whole message for the user.
    TStatus Load();
    void Unload();
    AlloysDBSpace::AlloysDB* Database() const { return m_database.get(); } // none while not loaded

    bool IsSkipped(const std::vector<std::string>& skippedDatabases) const;
    int32_t GetAlloyCount(); // -1 when the file cannot tell
    bool IsAlloyCountKnown() const { return m_alloyCount >= 0; }

  private:
    using TFileVersion = std::tuple<uint64_t, uint64_t, int64_t, int64_t>; // device, file, time of its last change

    std::filesystem::path m_path;
    std::string m_name;
    std::string m_displayName;
    EKind m_kind = EKind::Other;
    CFileLock m_lock;
    std::unique_ptr<AlloysDBSpace::AlloysDB> m_database;
    TFileVersion m_version; // of the file when anything was read of it
    int32_t m_alloyCount = -1;
};

// The file of a database by its name, in the data root's folder of alloys databases.
std::filesystem::path AlloysFolder();
std::filesystem::path AlloyDbPath(std::string_view name);

// The alloys databases that the program knows.
class AlloyDbList {
  public:
    // Finds the files of the folder. `editor` is the program that edits them.
    AlloyDbList(CQuestions& questions, const std::filesystem::path& folder, std::filesystem::path editor);

    // The system's database first, the user's own, the product samples, then all others by name.
    const std::vector<std::unique_ptr<AlloyDbDescriptor>>& Databases() const { return m_databases; }
    AlloyDbDescriptor* FindByPath(const std::filesystem::path& path) const;

    // The best grades of all databases that the settings do not skip. Those not loaded yet are loaded; one that cannot
    // be is told of once, and always tried again. `lightElements`: the measurement finds elements from magnesium on,
    // else from titanium.
    TAlloyRecognitionResult RecognizeAlloy(const std::vector<TElementValuePair>& measured, bool lightElements,
                                           bool normaliseLimits, const TAlloyRecognitionSettings& settings);

    // Starts the editor and does not wait for it. The file is read again at its next use.
    bool EditAlloyDatabase(const std::filesystem::path& path);

  private:
    void ScanAlloyDatabases(const std::filesystem::path& folder);
    void LoadSelectedDatabases(const std::vector<std::string>& skippedDatabases);
    // Those that are wanted and not loaded.
    std::string ListMissing(const std::vector<std::string>& skippedDatabases) const;

    CQuestions& m_questions;
    std::filesystem::path m_editor;
    std::set<std::string> m_toldFailures;
    std::vector<std::unique_ptr<AlloyDbDescriptor>> m_databases;
};
