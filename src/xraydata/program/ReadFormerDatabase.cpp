// read_former_database SOURCE TARGET
//
// Writes the tables of a database of the engine that former versions used into a new SQLite file, with the names,
// columns and values that they have. The library that reads that engine's files trusts them, so this is a process of
// its own: a damaged file ends or exhausts it, and not the program that has started it. Exit code 0: all rows are
// there.

#include <glib.h> // before the next one, which would take it for C

#include <mdbtools.h>
#include <sqlite3.h>

#include <sys/resource.h>

#include <cstdlib>
#include <memory>
#include <string>
#include <vector>

// Whole databases take a tenth of a second. A damaged one may have rows without end.
static constexpr rlim_t LONGEST_SECONDS = 2;
static constexpr rlim_t MOST_BYTES = 1 << 30;

namespace {

struct TColumn {
    const MdbColumn* source;
    std::vector<char> text = std::vector<char>(MDB_BIND_SIZE);
    int length = 0; // 0: Null, or an empty text
};

} // namespace

static void Limit(int resource, rlim_t most) {
    const rlimit limit{most, most};
    setrlimit(resource, &limit);
}

static std::string Quoted(const std::string& name) {
    std::string quoted = "\"";
    for (const char c : name)
        quoted.append(c == '"' ? 2 : 1, c);
    return quoted + '"';
}

static bool IsWhole(int type) {
    return type == MDB_BOOL || type == MDB_BYTE || type == MDB_INT || type == MDB_LONGINT;
}

static void Bind(sqlite3_stmt* insert, int parameter, const TColumn& column) {
    const int type = column.source->col_type;
    // The texts of real numbers lack their last digits.
    MdbHandle* file = column.source->table->entry->mdb;
    if (column.length == 0 && type != MDB_BOOL)
        sqlite3_bind_null(insert, parameter);
    else if (IsWhole(type))
        sqlite3_bind_int64(insert, parameter, std::strtoll(column.text.data(), nullptr, 10));
    else if (type == MDB_FLOAT)
        sqlite3_bind_double(insert, parameter, mdb_get_single(file->pg_buf, column.source->cur_value_start));
    else if (type == MDB_DOUBLE)
        sqlite3_bind_double(insert, parameter, mdb_get_double(file->pg_buf, column.source->cur_value_start));
    else
        sqlite3_bind_text(insert, parameter, column.text.data(), -1, SQLITE_TRANSIENT);
}

static bool CopyTable(MdbCatalogEntry* entry, sqlite3* target) {
    const std::unique_ptr<MdbTableDef, void (*)(MdbTableDef*)> table(mdb_read_table(entry), mdb_free_tabledef);
    if (!table || !mdb_read_columns(table.get()) || table->num_cols == 0)
        return false;
    std::vector<TColumn> columns;
    std::string names;
    std::string places;
    for (unsigned i = 0; i < table->num_cols; i++) {
        const auto* column = static_cast<const MdbColumn*>(g_ptr_array_index(table->columns, i));
        columns.push_back({column});
        names += (i ? ", " : "") + Quoted(column->name);
        places += i ? ", ?" : "?";
    }
    for (unsigned i = 0; i < table->num_cols; i++)
        if (mdb_bind_column(table.get(), static_cast<int>(i) + 1, columns[i].text.data(), &columns[i].length) < 0)
            return false;

    const std::string name = Quoted(entry->object_name);
    sqlite3_stmt* insert = nullptr;
    if (sqlite3_exec(target, ("CREATE TABLE " + name + " (" + names + ")").c_str(), nullptr, nullptr, nullptr) ||
        sqlite3_prepare_v2(target, ("INSERT INTO " + name + " VALUES (" + places + ")").c_str(), -1, &insert, nullptr))
        return false;
    unsigned rows = 0;
    bool isWritten = true;
    mdb_rewind_table(table.get());
    for (; isWritten && mdb_fetch_row(table.get()); rows++) {
        for (size_t i = 0; i < columns.size(); i++)
            Bind(insert, static_cast<int>(i) + 1, columns[i]);
        isWritten = sqlite3_step(insert) == SQLITE_DONE;
        sqlite3_reset(insert);
    }
    sqlite3_finalize(insert);
    return isWritten && rows == table->num_rows;
}

static bool CopyTables(MdbHandle* source, sqlite3* target) {
    const GPtrArray* catalog = mdb_read_catalog(source, MDB_TABLE);
    if (!catalog || sqlite3_exec(target, "PRAGMA synchronous = OFF; BEGIN", nullptr, nullptr, nullptr))
        return false;
    for (unsigned i = 0; i < catalog->len; i++) {
        auto* entry = static_cast<MdbCatalogEntry*>(g_ptr_array_index(catalog, i));
        if (mdb_is_user_table(entry) && !CopyTable(entry, target))
            return false;
    }
    return sqlite3_exec(target, "COMMIT", nullptr, nullptr, nullptr) == SQLITE_OK;
}

int main(int argc, char** argv) {
    if (argc != 3)
        return EXIT_FAILURE;
    Limit(RLIMIT_CPU, LONGEST_SECONDS);
    Limit(RLIMIT_AS, MOST_BYTES);
    Limit(RLIMIT_FSIZE, MOST_BYTES);
    Limit(RLIMIT_CORE, 0);
    MdbHandle* source = mdb_open(argv[1], MDB_NOFLAGS);
    if (source)
        mdb_set_boolean_fmt_numbers(source);
    sqlite3* target = nullptr;
    const bool isCopied = source && !sqlite3_open(argv[2], &target) && CopyTables(source, target);
    return sqlite3_close(target) == SQLITE_OK && isCopied ? EXIT_SUCCESS : EXIT_FAILURE;
}
