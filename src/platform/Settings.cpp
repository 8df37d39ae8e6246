#include "platform/Settings.h"

#include "platform/Database.h"
#include "platform/Files.h"
#include "platform/Text.h"

#include <QStandardPaths>

#include <algorithm>
#include <chrono>
#include <map>
#include <mutex>
#include <thread>
#include <unordered_map>

namespace fs = std::filesystem;

// Each value is a row with the whole path of its section. Sections and names are found by their lower-case form and
// keep the spelling they were first given; "Value" has no type, so that every value keeps its own.
static constexpr const char* SCHEMA = "CREATE TABLE IF NOT EXISTS Entries (Id INTEGER PRIMARY KEY,"
                                      " SectionKey TEXT NOT NULL, NameKey TEXT NOT NULL,"
                                      " Section TEXT NOT NULL, Name TEXT NOT NULL, Value,"
                                      " UNIQUE (SectionKey, NameKey))";
static constexpr const char* FIND = "SELECT typeof(Value), Value FROM Entries WHERE SectionKey = ? AND NameKey = ?";
static constexpr const char* SET = "INSERT INTO Entries (SectionKey, NameKey, Section, Name, Value)"
                                   " VALUES (?, ?, ?, ?, ?) ON CONFLICT (SectionKey, NameKey)"
                                   " DO UPDATE SET Value = excluded.Value WHERE Value IS NOT excluded.Value";
static constexpr const char* DELETE_VALUE = "DELETE FROM Entries WHERE SectionKey = ? AND NameKey = ?";
static constexpr const char* NAMES = "SELECT Name FROM Entries WHERE SectionKey = ? ORDER BY Id";

// What lies below a section is between its key with "\" and its key with "]", the next character.
static constexpr const char* DELETE_SECTION = "DELETE FROM Entries WHERE SectionKey = ?1 OR"
                                              " SectionKey > ?1 || '\\' AND SectionKey < ?1 || ']'";

struct TBytes {
    std::string_view bytes;
};

struct TStoredValue {
    std::string type; // as the engine names it: "integer", "text", "blob"
    std::string content;
};

// One file, shared by all settings objects of the program.
class CSettingsStore {
  public:
    explicit CSettingsStore(const fs::path& file) {
        const TStatus opened = Open(file);
        if (opened)
            return;
        m_openError = {opened.Error().code, file.string() + "\n" + opened.Error().text};
        if (TResult<CDatabase> memory = CDatabase::OpenInMemory()) {
            m_database = std::move(*memory);
            (void)m_database.Execute(SCHEMA);
        }
    }

    const std::optional<TError>& OpenError() const { return m_openError; }
    const fs::path& DamagedFile() const { return m_damagedFile; }

    std::optional<TStoredValue> Find(std::string_view section, std::string_view name) {
        const std::lock_guard lock(m_lock);
        CStatement& select = Prepared(FIND, ToLower(section), ToLower(name));
        const TResult<bool> row = select.Step();
        std::optional<TStoredValue> value;
        if (row && *row)
            value = {select.GetText(0), select.GetBlob(1)};
        select.Reset();
        return value;
    }

    // The first column of all rows.
    std::vector<std::string> List(const char* sql, std::string_view section) {
        const std::lock_guard lock(m_lock);
        CStatement& select = Prepared(sql, ToLower(section));
        std::vector<std::string> result;
        for (TResult<bool> row = select.Step(); row && *row; row = select.Step())
            result.push_back(select.GetText(0));
        select.Reset();
        return result;
    }

    template<class... TArguments>
    TStatus Write(const char* sql, const TArguments&... arguments) {
        const std::lock_guard lock(m_lock);
        if (m_groups > 0 && !m_transaction) {
            m_transaction.emplace(m_database);
            m_groupStatus = m_transaction->Status();
        }
        // After a failure the rest of a group is not tried: each value might wait for another program anew.
        if (!m_groupStatus)
            return m_groupStatus;
        CStatement& statement = Prepared(sql, arguments...);
        const TStatus written = statement.IsPrepared() ? statement.Run() : m_database.LastError();
        if (m_groups > 0)
            m_groupStatus = written;
        return written;
    }

    void BeginGroup() {
        const std::lock_guard lock(m_lock);
        m_groups++;
    }

    TStatus EndGroup() {
        const std::lock_guard lock(m_lock);
        if (--m_groups > 0 || !m_transaction)
            return m_groupStatus;
        const TStatus stored = m_groupStatus ? m_transaction->Commit() : m_groupStatus;
        m_transaction.reset();
        m_groupStatus = {};
        return stored;
    }

  private:
    TStatus Open(const fs::path& file) {
        std::error_code error;
        fs::create_directories(file.parent_path(), error);
        // While another program makes the same file, it is refused at once instead of after a wait.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(5);
        for (;;) {
            const TStatus opened = OpenSoundFile(file);
            if (opened || opened.Error().code != ERROR_IN_USE || std::chrono::steady_clock::now() > end)
                return opened;
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
    }

    // One program after the other: who opens a damaged file while another puts it aside would pair it with the new
    // file's "-wal", and what it writes there is lost.
    TStatus OpenSoundFile(const fs::path& file) {
        const TResult<CFileLock> lock = CFileLock::Take(file);
        if (!lock && lock.Error().code == ERROR_IN_USE)
            return lock.Error();
        const TStatus opened = OpenAndCheck(file);
        const bool isDamaged = !opened && opened.Error().code == ERROR_DAMAGED;
        return isDamaged && lock && PutAside(file) ? OpenAndCheck(file) : opened;
    }

    // The whole file is read: a damaged page would otherwise pass for settings that were never made.
    TStatus OpenAndCheck(const fs::path& file) {
        TResult<CDatabase> database = CDatabase::Open(file, EOpenDatabase::Create);
        if (!database)
            return database.Error();
        const std::string mode = "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL;";
        if (const TStatus ready = database->Execute(mode + SCHEMA); !ready)
            return ready;
        TResult<CStatement> check = database->Prepare("PRAGMA quick_check(1)");
        const TResult<bool> row = check ? check->Step() : check.Error();
        if (!row)
            return row.Error();
        if (check->GetText(0) != "ok")
            return DamagedError();
        check->Reset();
        m_database = std::move(*database);
        return {};
    }

    // The file itself comes last. A new one beside the old "-wal" would take up its changes.
    bool PutAside(const fs::path& file) {
        const fs::path aside = FreePathBeside(file, ".damaged");
        for (const char* part : {"-wal", "-shm", ""}) {
            std::error_code error;
            fs::rename(file.string() + part, aside.string() + part, error);
            if (error && error != std::errc::no_such_file_or_directory)
                return false;
        }
        m_damagedFile = aside;
        return true;
    }

    template<class... TArguments>
    CStatement& Prepared(const char* sql, const TArguments&... arguments) {
        CStatement& statement = m_statements[sql];
        if (!statement.IsPrepared())
            if (TResult<CStatement> prepared = m_database.Prepare(sql))
                statement = std::move(*prepared);
        int parameter = 0;
        (BindOne(statement, ++parameter, arguments), ...);
        return statement;
    }

    template<class T>
    static void BindOne(CStatement& statement, int parameter, const T& value) {
        if constexpr (std::is_same_v<T, TBytes>)
            statement.BindBlob(parameter, value.bytes);
        else
            statement.Bind(parameter, value);
    }

    std::mutex m_lock;
    CDatabase m_database;
    std::unordered_map<std::string_view, CStatement> m_statements;
    std::optional<CTransaction> m_transaction;
    int m_groups = 0;
    TStatus m_groupStatus; // of the values written so far
    std::optional<TError> m_openError;
    fs::path m_damagedFile;
};

static std::shared_ptr<CSettingsStore> OpenStore(const fs::path& file) {
    static std::mutex lock;
    static std::map<fs::path, std::weak_ptr<CSettingsStore>> stores;
    static std::vector<std::shared_ptr<CSettingsStore>> inMemory; // would be lost with their last user

    const std::lock_guard locked(lock);
    std::shared_ptr<CSettingsStore> store = stores[file].lock();
    if (!store) {
        store = std::make_shared<CSettingsStore>(file);
        stores[file] = store;
        if (store->OpenError())
            inMemory.push_back(store);
    }
    return store;
}

static fs::path UsersFile() {
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation);
    return fs::path(folder.toStdString()) / "Tornhale" / "Settings.db";
}

static std::string JoinSections(std::string_view above, std::string_view below) {
    static constexpr char SEPARATOR = '\\';
    std::string path;
    for (const std::string_view part : {above, below}) {
        const size_t first = part.find_first_not_of(SEPARATOR);
        if (first == std::string_view::npos)
            continue;
        if (!path.empty())
            path += SEPARATOR;
        path += part.substr(first, part.find_last_not_of(SEPARATOR) - first + 1);
    }
    return path;
}

CSettings::CSettings(std::string_view root) : CSettings(UsersFile(), root) {}

CSettings::CSettings(const fs::path& file, std::string_view root) : CSettings(OpenStore(file), std::string(root)) {}

CSettings::CSettings(std::shared_ptr<CSettingsStore> store, std::string root)
    : m_store(std::move(store)), m_root(std::move(root)) {}

CSettings CSettings::Root(std::string_view root) const {
    return {m_store, std::string(root)};
}

CSettings CSettings::Section(std::string_view section) const {
    return {m_store, JoinSections(m_root, section)};
}

std::optional<std::string> CSettings::FindText(std::string_view section, std::string_view name) const {
    const std::optional<TStoredValue> value = m_store->Find(JoinSections(m_root, section), name);
    return value && value->type == "text" ? std::optional(value->content) : std::nullopt;
}

std::string CSettings::GetText(std::string_view section, std::string_view name, std::string_view otherwise) const {
    return FindText(section, name).value_or(std::string(otherwise));
}

int32_t CSettings::GetInt(std::string_view section, std::string_view name, int32_t otherwise) const {
    const std::optional<TStoredValue> value = m_store->Find(JoinSections(m_root, section), name);
    return value && value->type != "blob" ? ParseInt(value->content).value_or(otherwise) : otherwise;
}

std::optional<std::string> CSettings::GetBinary(std::string_view section, std::string_view name) const {
    const std::optional<TStoredValue> value = m_store->Find(JoinSections(m_root, section), name);
    return value && value->type == "blob" ? std::optional(value->content) : std::nullopt;
}

template<class T>
static TStatus Set(CSettingsStore& store, const std::string& section, std::string_view name, const T& value) {
    return store.Write(SET, ToLower(section), ToLower(name), section, name, value);
}

TStatus CSettings::SetText(std::string_view section, std::string_view name, std::string_view value) {
    return Set(*m_store, JoinSections(m_root, section), name, value);
}

TStatus CSettings::SetInt(std::string_view section, std::string_view name, int32_t value) {
    return Set(*m_store, JoinSections(m_root, section), name, value);
}

TStatus CSettings::SetBinary(std::string_view section, std::string_view name, std::string_view value) {
    return Set(*m_store, JoinSections(m_root, section), name, TBytes{value});
}

bool CSettings::HasValue(std::string_view section, std::string_view name) const {
    return m_store->Find(JoinSections(m_root, section), name).has_value();
}

TStatus CSettings::DeleteValue(std::string_view section, std::string_view name) {
    return m_store->Write(DELETE_VALUE, ToLower(JoinSections(m_root, section)), ToLower(name));
}

TStatus CSettings::DeleteSection(std::string_view section) {
    return m_store->Write(DELETE_SECTION, ToLower(JoinSections(m_root, section)));
}

std::vector<std::string> CSettings::ValueNames(std::string_view section) const {
    return m_store->List(NAMES, JoinSections(m_root, section));
}

const std::optional<TError>& CSettings::OpenError() const {
    return m_store->OpenError();
}

const fs::path& CSettings::DamagedFile() const {
    return m_store->DamagedFile();
}

CSettings::CGroup::CGroup(const CSettings& settings) : m_store(settings.m_store) {
    m_store->BeginGroup();
}

TStatus CSettings::CGroup::End() {
    const std::shared_ptr<CSettingsStore> store = std::exchange(m_store, nullptr);
    return store ? store->EndGroup() : TStatus();
}
