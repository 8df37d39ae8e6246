#pragma once

#include "platform/Result.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

struct sqlite3;
struct sqlite3_stmt;

// How the value of a column lies in its row, whatever the column was declared as.
enum class EStoredType { Integer, Real, Text, Blob, Null };

// One statement, prepared once and run many times. Parameters count from 1, columns from 0. A database must outlive
// its statements.
class CStatement {
  public:
    CStatement() = default;
    CStatement(CStatement&& other) noexcept : m_statement(std::exchange(other.m_statement, nullptr)) {}
    CStatement& operator=(CStatement&& other) noexcept;
    ~CStatement();

    // Parameters are the "?" of the statement, counted from 1.
    void BindNull(int parameter);
    void Bind(int parameter, int32_t value) { Bind(parameter, static_cast<int64_t>(value)); }
    void Bind(int parameter, int64_t value);
    void Bind(int parameter, double value);
    void Bind(int parameter, std::string_view text);
    void Bind(int parameter, const char* text) { Bind(parameter, std::string_view(text)); }
    void BindBlob(int parameter, std::string_view bytes);

    // True: a row is there. False: the statement is done. After either the statement can be Reset and run again.
    TResult<bool> Step();
    // For statements without rows: binds stay, the statement is reset afterwards.
    TStatus Run();
    void Reset();

    int ColumnCount() const;
    std::string ColumnName(int column) const;
    EStoredType StoredType(int column) const;
    bool IsNull(int column) const { return StoredType(column) == EStoredType::Null; }
    int32_t GetInt(int column) const;
    int64_t GetInt64(int column) const;
    double GetDouble(int column) const;
    std::string GetText(int column) const;
    std::string GetBlob(int column) const;

    bool IsPrepared() const { return m_statement != nullptr; }

  private:
    friend class CDatabase;
    explicit CStatement(sqlite3_stmt* statement) : m_statement(statement) {}

    sqlite3_stmt* m_statement = nullptr;
};

enum class EOpenDatabase {
    ReadOnly,
    ReadWrite,   // the file must exist
    Create,      // a new file, or the existing one; a new one holds its texts as UTF-8
    CreateUtf16, // as Create, with texts as UTF-16
};

// A connection to one SQLite file. One thread at a time may use it and its statements. Errors that have no EErrorCode
// carry the engine's text.
class CDatabase {
  public:
    CDatabase() = default;
    CDatabase(CDatabase&& other) noexcept
        : m_database(std::exchange(other.m_database, nullptr)), m_hasViews(other.m_hasViews) {}
    CDatabase& operator=(CDatabase&& other) noexcept;
    ~CDatabase() { Close(); }

    // A file that is no database is refused with ERROR_DAMAGED, and so is each reading of a view: no file of ours has
    // any. Foreign keys are as the engine has them: off.
    static TResult<CDatabase> Open(const std::filesystem::path& path, EOpenDatabase mode);
    static TResult<CDatabase> OpenInMemory();
    void Close();
    bool IsOpen() const { return m_database != nullptr; }

    // One or more statements without parameters.
    TStatus Execute(const std::string& sql);
    TResult<CStatement> Prepare(std::string_view sql);
    TResult<CStatement> Prepare(std::string_view sql) const; // only statements that change nothing
    int64_t LastInsertId() const;
    int ChangedRows() const;
    TError LastError() const;
    sqlite3* Handle() const { return m_database; }

  private:
    sqlite3* m_database = nullptr;
    bool m_hasViews = false;
};

// "BEGIN" to Commit; without Commit everything is taken back. Not started: Status tells why, and Commit fails.
class CTransaction {
  public:
    explicit CTransaction(CDatabase& database);
    ~CTransaction();
    CTransaction(const CTransaction&) = delete;
    CTransaction& operator=(const CTransaction&) = delete;

    const TStatus& Status() const { return m_status; }
    // A failed commit takes everything back.
    TStatus Commit();

  private:
    CDatabase& m_database;
    TStatus m_status;
    bool m_open = false;
};

// Does the work in a transaction of its own: all of it or, after a failure, nothing.
TStatus Transact(CDatabase& database, const std::function<TStatus()>& work);

// An identifier of a file's own schema, quoted for use in a statement.
std::string QuoteIdentifier(std::string_view name);
