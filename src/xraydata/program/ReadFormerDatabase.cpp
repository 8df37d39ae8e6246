// read_former_database SOURCE TARGET
//
// Writes the tables of a database of the engine that former versions used into a new SQLite file, with the names,
// columns and values that they have. The library that reads that engine's files trusts them, so this is a process of
// its own: a damaged file ends or exhausts it, and not the program that has started it. Exit code 0: all rows are
// there. 1: the source is damaged. Any other is the error number that tells why the target could not be written.

#include <glib.h> // before the next one, which would take it for C

#include <mdbtools.h>
#include <sqlite3.h>

#include <sys/resource.h>

#include <algorithm>
#include <cerrno>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <string>
#include <vector>

// Whole databases take a tenth of a second. A damaged one may have rows without end.
static constexpr rlim_t LONGEST_SECONDS = 2;
static constexpr rlim_t MOST_BYTES = 1 << 30;
static constexpr unsigned MOST_COLUMNS = 256;

static void Limit(int resource, rlim_t most) {
    rlimit limit{};
    getrlimit(resource, &limit);
    limit.rlim_cur = limit.rlim_max = std::min(limit.rlim_cur, most);
    setrlimit(resource, &limit);
}

static std::string Quoted(const std::string& name) {
    std::string quoted = "\"";
    for (const char c : name)
        quoted.append(c == '"' ? 2 : 1, c);
    return quoted + '"';
}

// Nothing is left to tidy up: whoever has started the process removes the target.
static void Demand(bool isWhole) {
    if (!isWhole)
        std::_Exit(EXIT_FAILURE);
}

static void DemandWritten(int result) {
    switch (result & 0xFF) {
    case SQLITE_FULL:
        std::_Exit(ENOSPC);
    case SQLITE_IOERR:
    case SQLITE_CANTOPEN:
        std::_Exit(EIO);
    default: // a damaged source has names or values that SQLite refuses
        Demand(result == SQLITE_OK || result == SQLITE_DONE);
    }
}

static void Execute(sqlite3* target, const std::string& sql) {
    DemandWritten(sqlite3_exec(target, sql.c_str(), nullptr, nullptr, nullptr));
}

using TStatement = std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)>;

static TStatement Prepare(sqlite3* target, const std::string& sql) {
    sqlite3_stmt* statement = nullptr;
    DemandWritten(sqlite3_prepare_v2(target, sql.c_str(), -1, &statement, nullptr));
    return {statement, sqlite3_finalize};
}

// The value lies in the page that was read last.
static void Bind(sqlite3_stmt* insert, const MdbColumn& column, const MdbField& field) {
    MdbHandle* file = column.table->entry->mdb;
    const int parameter = field.colnum + 1;
    if (column.col_type == MDB_BOOL) {
        sqlite3_bind_int(insert, parameter, !field.is_null);
        return;
    }
    if (field.is_null || field.siz == 0 || column.col_type == MDB_OLE) {
        sqlite3_bind_null(insert, parameter);
        return;
    }
    switch (column.col_type) {
    case MDB_BYTE:
        sqlite3_bind_int(insert, parameter, mdb_get_byte(file->pg_buf, field.start));
        break;
    case MDB_INT:
        sqlite3_bind_int(insert, parameter, static_cast<int16_t>(mdb_get_int16(file->pg_buf, field.start)));
        break;
    case MDB_LONGINT:
        sqlite3_bind_int(insert, parameter, static_cast<int32_t>(mdb_get_int32(file->pg_buf, field.start)));
        break;
    case MDB_FLOAT:
        sqlite3_bind_double(insert, parameter, mdb_get_single(file->pg_buf, field.start));
        break;
    case MDB_DOUBLE:
        sqlite3_bind_double(insert, parameter, mdb_get_double(file->pg_buf, field.start));
        break;
    default:
        char* text = mdb_col_to_string(file, file->pg_buf, field.start, column.col_type, field.siz);
        sqlite3_bind_text(insert, parameter, text, -1, SQLITE_TRANSIENT);
        g_free(text);
    }
}

// Copies a row of the page that was read last.
static void CopyRow(MdbTableDef* table, int row, std::vector<MdbField>& fields, sqlite3_stmt* insert) {
    static constexpr int EMPTY = 0x4000; // deleted, or moved to a place that is read as any other
    static constexpr int PLACE = 0x1FFF;
    int start = 0;
    size_t size = 0;
    Demand(mdb_find_row(table->entry->mdb, row, &start, &size) == 0);
    if (start & EMPTY)
        return;
    const int count = mdb_crack_row(table, start & PLACE, size, fields.data());
    Demand(count > 0);
    for (int i = 0; i < count; i++)
        Bind(insert, *static_cast<const MdbColumn*>(g_ptr_array_index(table->columns, fields[i].colnum)), fields[i]);
    DemandWritten(sqlite3_step(insert));
    sqlite3_reset(insert);
    sqlite3_clear_bindings(insert);
}

static void CopyRows(MdbTableDef* table, sqlite3_stmt* insert) {
    MdbHandle* file = table->entry->mdb;
    std::vector<MdbField> fields(std::max(table->num_cols, MOST_COLUMNS));
    mdb_rewind_table(table);
    while (mdb_read_next_dpg(table)) {
        const int rows = mdb_get_int16(file->pg_buf, file->fmt->row_count_offset);
        for (int row = 0; row < rows; row++)
            CopyRow(table, row, fields, insert);
    }
}

static void CopyTable(MdbCatalogEntry* entry, sqlite3* target) {
    const std::unique_ptr<MdbTableDef, void (*)(MdbTableDef*)> table(mdb_read_table(entry), mdb_free_tabledef);
    Demand(table && mdb_read_columns(table.get()) && table->num_cols > 0);
    std::string names;
    std::string places;
    for (unsigned i = 0; i < table->num_cols; i++) {
        names += (i ? ", " : "") + Quoted(static_cast<const MdbColumn*>(g_ptr_array_index(table->columns, i))->name);
        places += i ? ", ?" : "?";
    }
    const std::string name = Quoted(entry->object_name);
    Execute(target, "CREATE TABLE " + name + " (" + names + ")");
    const int before = sqlite3_total_changes(target);
    CopyRows(table.get(), Prepare(target, "INSERT INTO " + name + " VALUES (" + places + ")").get());
    Demand(static_cast<unsigned>(sqlite3_total_changes(target) - before) == table->num_rows);
}

static void CopyTables(MdbHandle* source, sqlite3* target) {
    const GPtrArray* catalog = mdb_read_catalog(source, MDB_TABLE);
    Demand(catalog != nullptr);
    Execute(target, "PRAGMA journal_mode = OFF; PRAGMA synchronous = OFF; BEGIN");
    for (unsigned i = 0; i < catalog->len; i++) {
        auto* entry = static_cast<MdbCatalogEntry*>(g_ptr_array_index(catalog, i));
        if (mdb_is_user_table(entry))
            CopyTable(entry, target);
    }
    Execute(target, "COMMIT");
}

int main(int argc, char** argv) {
    Demand(argc == 3);
    Limit(RLIMIT_CPU, LONGEST_SECONDS);
    Limit(RLIMIT_AS, MOST_BYTES);
    Limit(RLIMIT_FSIZE, MOST_BYTES);
    Limit(RLIMIT_CORE, 0);
    MdbHandle* source = mdb_open(argv[1], MDB_NOFLAGS);
    Demand(source != nullptr);
    sqlite3* target = nullptr;
    DemandWritten(sqlite3_open(argv[2], &target));
    CopyTables(source, target);
    DemandWritten(sqlite3_close(target));
    return EXIT_SUCCESS;
}
