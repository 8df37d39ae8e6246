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

// Copies a row of the page that was read last. A row that has outgrown its page has left only the number of its new
// place there, in three bytes for the page and one for the row.
static void CopyRow(MdbTableDef* table, int row, std::vector<MdbField>& fields, sqlite3_stmt* insert) {
    static constexpr int DELETED = 0x8000; // also said of the new place
    static constexpr int MOVED = 0x4000;
    static constexpr int PLACE = 0x1FFF;
    MdbHandle* file = table->entry->mdb;
    int start = 0;
    size_t size = 0;
    Demand(mdb_find_row(file, row, &start, &size) == 0);
    if (start & DELETED)
        return;
    while (start & MOVED) {
        const auto place = static_cast<uint32_t>(mdb_get_int32(file->pg_buf, start & PLACE));
        Demand(mdb_read_pg(file, place >> 8) > 0);
        Demand(mdb_find_row(file, static_cast<int>(place & 0xFF), &start, &size) == 0);
    }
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
    while (table->num_rows > 0 && mdb_read_next_dpg(table)) {
        const int rows = mdb_get_int16(file->pg_buf, file->fmt->row_count_offset);
        for (int row = 0; row < rows; row++) {
            CopyRow(table, row, fields, insert);
            Demand(mdb_read_pg(file, table->cur_phys_pg) > 0);
        }
    }
}

// Gives the number of rows that the table says it has.
static unsigned CopyTable(MdbHandle* source, const std::string& name, unsigned long page, sqlite3* target) {
    MdbCatalogEntry entry{};
    entry.mdb = source;
    entry.object_type = MDB_TABLE;
    entry.table_pg = page;
    g_strlcpy(entry.object_name, name.c_str(), sizeof entry.object_name);
    const std::unique_ptr<MdbTableDef, void (*)(MdbTableDef*)> table(mdb_read_table(&entry), mdb_free_tabledef);
    Demand(table && mdb_read_columns(table.get()) && table->num_cols > 0);
    std::string names;
    std::string places;
    for (unsigned i = 0; i < table->num_cols; i++) {
        names += (i ? ", " : "") + Quoted(static_cast<const MdbColumn*>(g_ptr_array_index(table->columns, i))->name);
        places += i ? ", ?" : "?";
    }
    Execute(target, "CREATE TABLE " + Quoted(name) + " (" + names + ")");
    CopyRows(table.get(), Prepare(target, "INSERT INTO " + Quoted(name) + " VALUES (" + places + ")").get());
    return table->num_rows;
}

// The list of all tables is a table, too. The library's own list lacks those whose row there has moved.
static void CopyTables(MdbHandle* source, sqlite3* target) {
    static constexpr unsigned long PAGE_OF_LIST = 2;
    Execute(target, "PRAGMA journal_mode = OFF; PRAGMA synchronous = OFF; BEGIN");
    CopyTable(source, "MSysObjects", PAGE_OF_LIST, target);
    // Flags with one of these bits belong to the engine's own tables.
    const TStatement list =
        Prepare(target, "SELECT IFNULL(Name, ''), Id & 0xFFFFFF FROM MSysObjects WHERE Type & 0x7F = 1 AND "
                        "Flags & 0x80000002 = 0");
    while (sqlite3_step(list.get()) == SQLITE_ROW) {
        const std::string name = reinterpret_cast<const char*>(sqlite3_column_text(list.get(), 0));
        const auto page = static_cast<unsigned long>(sqlite3_column_int(list.get(), 1));
        const int before = sqlite3_total_changes(target);
        const unsigned rows = CopyTable(source, name, page, target);
        Demand(static_cast<unsigned>(sqlite3_total_changes(target) - before) == rows);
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
