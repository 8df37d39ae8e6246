#include "platform/Database.h"

#include "platform/Files.h"
#include "platform/Ids.h"
#include "platform/Resources.h"

#include <sqlite3.h>

#include <cerrno>

static constexpr int BUSY_MILLISECONDS = 5000;

static TError ErrorOf(sqlite3* database) {
    if (!database)
        return {ERROR_OWN_TEXT, "No database is open."};
    const int reason = sqlite3_errcode(database) & 0xFF;
    if (reason == SQLITE_CANTOPEN && sqlite3_system_errno(database) != 0)
        return SystemError(sqlite3_system_errno(database));
    if (sqlite3_extended_errcode(database) == SQLITE_READONLY_DBMOVED)
        return MakeError(IDS_DATABASE_MOVED);

    struct TRow {
        int reason;
        int32_t code;
    };
    static constexpr TRow ROWS[] = {
        {SQLITE_BUSY, ERROR_IN_USE},         {SQLITE_LOCKED, ERROR_IN_USE},
        {SQLITE_FULL, ERROR_DISK_FULL},      {SQLITE_READONLY, ERROR_ACCESS_REFUSED},
        {SQLITE_PERM, ERROR_ACCESS_REFUSED}, {SQLITE_CORRUPT, ERROR_DAMAGED},
        {SQLITE_NOTADB, ERROR_DAMAGED},      {SQLITE_CANTOPEN, ERROR_FILE_MISSING},
    };
    for (const TRow& row : ROWS)
        if (row.reason == reason)
            return {row.code, FormatSystemError(row.code)};
    return {ERROR_OWN_TEXT, sqlite3_errmsg(database)};
}

CStatement& CStatement::operator=(CStatement&& other) noexcept {
    std::swap(m_statement, other.m_statement);
    return *this;
}

CStatement::~CStatement() {
    sqlite3_finalize(m_statement);
}

void CStatement::BindNull(int parameter) {
    sqlite3_bind_null(m_statement, parameter);
}

void CStatement::Bind(int parameter, int64_t value) {
    sqlite3_bind_int64(m_statement, parameter, value);
}

void CStatement::Bind(int parameter, double value) {
    sqlite3_bind_double(m_statement, parameter, value);
}

// The engine takes a missing address for NULL, also where the text is only empty.
static const char* Address(std::string_view bytes) {
    return bytes.data() ? bytes.data() : "";
}

void CStatement::Bind(int parameter, std::string_view text) {
    sqlite3_bind_text64(m_statement, parameter, Address(text), text.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
}

void CStatement::BindBlob(int parameter, std::string_view bytes) {
    sqlite3_bind_blob64(m_statement, parameter, Address(bytes), bytes.size(), SQLITE_TRANSIENT);
}

TResult<bool> CStatement::Step() {
    if (!m_statement)
        return TError{ERROR_OWN_TEXT, "The statement was not prepared."};
    switch (sqlite3_step(m_statement)) {
    case SQLITE_ROW:
        return true;
    case SQLITE_DONE:
        return false;
    default:
        const TError error = ErrorOf(sqlite3_db_handle(m_statement));
        Reset();
        return error;
    }
}

TStatus CStatement::Run() {
    for (;;) {
        const TResult<bool> row = Step();
        if (!row)
            return row.Error();
        if (!*row)
            break;
    }
    Reset();
    return {};
}

void CStatement::Reset() {
    sqlite3_reset(m_statement);
}

int CStatement::ColumnCount() const {
    return sqlite3_column_count(m_statement);
}

std::string CStatement::ColumnName(int column) const {
    const char* name = m_statement ? sqlite3_column_name(m_statement, column) : nullptr;
    return name ? name : "";
}

EStoredType CStatement::StoredType(int column) const {
    switch (sqlite3_column_type(m_statement, column)) {
    case SQLITE_INTEGER:
        return EStoredType::Integer;
    case SQLITE_FLOAT:
        return EStoredType::Real;
    case SQLITE_TEXT:
        return EStoredType::Text;
    case SQLITE_BLOB:
        return EStoredType::Blob;
    default:
        return EStoredType::Null;
    }
}

int32_t CStatement::GetInt(int column) const {
    return sqlite3_column_int(m_statement, column);
}

int64_t CStatement::GetInt64(int column) const {
    return sqlite3_column_int64(m_statement, column);
}

double CStatement::GetDouble(int column) const {
    return sqlite3_column_double(m_statement, column);
}

std::string CStatement::GetText(int column) const {
    const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(m_statement, column));
    return text ? std::string(text, sqlite3_column_bytes(m_statement, column)) : std::string();
}

std::string CStatement::GetBlob(int column) const {
    const auto* bytes = static_cast<const char*>(sqlite3_column_blob(m_statement, column));
    return bytes ? std::string(bytes, sqlite3_column_bytes(m_statement, column)) : std::string();
}

CDatabase& CDatabase::operator=(CDatabase&& other) noexcept {
    std::swap(m_database, other.m_database);
    std::swap(m_hasViews, other.m_hasViews);
    return *this;
}

// Files come from anywhere: nothing in their schema may call functions that do more than compute, or spoil the file.
static void DistrustSchema(sqlite3* database) {
    sqlite3_db_config(database, SQLITE_DBCONFIG_TRUSTED_SCHEMA, 0, nullptr);
    sqlite3_db_config(database, SQLITE_DBCONFIG_DEFENSIVE, 1, nullptr);
}

TResult<CDatabase> CDatabase::Open(const std::filesystem::path& path, EOpenDatabase mode) {
    const bool create = mode == EOpenDatabase::Create || mode == EOpenDatabase::CreateUtf16;
    const int flags = mode == EOpenDatabase::ReadOnly ? SQLITE_OPEN_READONLY
                      : create                        ? SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE
                                                      : SQLITE_OPEN_READWRITE;
    std::error_code error;
    // An absolute path, because the engine gives some names a meaning of their own.
    const std::filesystem::path absolute = std::filesystem::absolute(path, error);
    if (path.empty() || error)
        return SystemError(ENOENT);

    CDatabase database;
    // Without a lock for every single value, large tables are read in two thirds of the time.
    if (sqlite3_open_v2(absolute.c_str(), &database.m_database, flags | SQLITE_OPEN_NOMUTEX, nullptr) != SQLITE_OK)
        return database.LastError();
    DistrustSchema(database.m_database);
    sqlite3_busy_timeout(database.m_database, BUSY_MILLISECONDS);
    if (mode != EOpenDatabase::ReadOnly && sqlite3_db_readonly(database.m_database, "main") == 1)
        return SystemError(EACCES);
    // The first look into the file tells whether it is a database, and fixes the encoding of a new one.
    const std::string encoding = mode == EOpenDatabase::CreateUtf16 ? "PRAGMA encoding = 'UTF-16le';" : "";
    if (const TStatus read = database.Execute(encoding + "PRAGMA schema_version"); !read)
        return read.Error();
    TResult<CStatement> view = database.Prepare("SELECT 1 FROM sqlite_schema WHERE type = 'view'");
    const TResult<bool> hasViews = view ? view->Step() : view.Error();
    if (!hasViews)
        return hasViews.Error();
    database.m_hasViews = *hasViews;
    return database;
}

TResult<CDatabase> CDatabase::OpenInMemory() {
    CDatabase database;
    if (sqlite3_open(":memory:", &database.m_database) != SQLITE_OK)
        return database.LastError();
    return database;
}

void CDatabase::Close() {
    // Statements that are still there keep the connection until they go.
    sqlite3_close_v2(std::exchange(m_database, nullptr));
}

TStatus CDatabase::Execute(const std::string& sql) {
    if (!m_database || sqlite3_exec(m_database, sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK)
        return LastError();
    return {};
}

// The engine names the view or trigger by which a statement reaches what it uses.
static int NoteDetour(void* hasDetour, int, const char*, const char*, const char*, const char* viewOrTrigger) {
    *static_cast<bool*>(hasDetour) |= viewOrTrigger != nullptr;
    return SQLITE_OK;
}

TResult<CStatement> CDatabase::Prepare(std::string_view sql) {
    if (!m_database)
        return LastError();
    bool hasDetour = false;
    if (m_hasViews)
        sqlite3_set_authorizer(m_database, NoteDetour, &hasDetour);
    sqlite3_stmt* prepared = nullptr;
    const int result = sqlite3_prepare_v2(m_database, sql.data(), static_cast<int>(sql.size()), &prepared, nullptr);
    CStatement statement(prepared);
    if (m_hasViews)
        sqlite3_set_authorizer(m_database, nullptr, nullptr);
    if (result != SQLITE_OK)
        return LastError();
    // Reading runs no trigger, so this is a view in the place of a table. It may have rows without end.
    if (hasDetour && sqlite3_stmt_readonly(prepared))
        return TError{ERROR_DAMAGED, FormatSystemError(ERROR_DAMAGED)};
    return statement;
}

TResult<CStatement> CDatabase::Prepare(std::string_view sql) const {
    TResult<CStatement> statement = const_cast<CDatabase&>(*this).Prepare(sql);
    if (statement && !sqlite3_stmt_readonly(statement->m_statement))
        return TError{ERROR_OWN_TEXT, "The database is only read here."};
    return statement;
}

int64_t CDatabase::LastInsertId() const {
    return m_database ? sqlite3_last_insert_rowid(m_database) : 0;
}

int CDatabase::ChangedRows() const {
    return m_database ? sqlite3_changes(m_database) : 0;
}

TError CDatabase::LastError() const {
    return ErrorOf(m_database);
}

CTransaction::CTransaction(CDatabase& database) : m_database(database) {
    // Taking the right to write at once keeps two programs from blocking each other half-way.
    const bool readOnly = database.IsOpen() && sqlite3_db_readonly(database.Handle(), "main") == 1;
    m_status = database.Execute(readOnly ? "BEGIN" : "BEGIN IMMEDIATE");
    m_open = m_status.IsOk();
}

CTransaction::~CTransaction() {
    if (m_open)
        (void)m_database.Execute("ROLLBACK");
}

TStatus CTransaction::Commit() {
    if (!m_open)
        return m_status ? TError{ERROR_OWN_TEXT, "The transaction has ended."} : m_status;
    m_open = false;
    const TStatus done = m_database.Execute("COMMIT");
    if (!done)
        (void)m_database.Execute("ROLLBACK");
    return done;
}

TStatus Transact(CDatabase& database, const std::function<TStatus()>& work) {
    CTransaction transaction(database);
    TStatus status = transaction.Status();
    if (status)
        status = work();
    return status ? transaction.Commit() : status;
}

std::string QuoteIdentifier(std::string_view name) {
    std::string quoted = "\"";
    for (const char c : name)
        quoted.append(c == '"' ? 2 : 1, c);
    return quoted + '"';
}
