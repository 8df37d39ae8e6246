#include "xraydata/FormerDatabase.h"

#include "common/Paths.h"
#include "common/TextLists.h"
#include "platform/Resources.h"
#include "xraydata/Ids.h"
#include "xraydata/ReferenceTables.h"
#include "xraydata/XRayDatabase.h"

#include <QFile>
#include <QProcess>

#include <fstream>

namespace fs = std::filesystem;

static constexpr const char* READER = "read_former_database";
static constexpr const char* ORIGINAL = "Former file"; // a row of the properties, until the user knows
static constexpr int LONGEST_WAIT = 30'000;            // ms; the reader itself ends after 2 s of work

bool IsFormerDatabase(const fs::path& path) {
    // The first bytes of that engine's files.
    static constexpr std::string_view SIGNATURE("\0\1\0\0Standard Jet DB", 19);
    std::string start(SIGNATURE.size(), 0);
    std::ifstream(path, std::ios::binary).read(start.data(), std::ssize(start));
    return start == SIGNATURE;
}

// All tables of the file as they are, in a new SQLite file.
static TStatus ReadTables(const fs::path& path, const fs::path& tables) {
    QProcess reader;
    reader.start(QFile::decodeName((ProgramFolder() / READER).c_str()),
                 {QFile::decodeName(path.c_str()), QFile::decodeName(tables.c_str())});
    const bool isRead =
        reader.waitForFinished(LONGEST_WAIT) && reader.exitStatus() == QProcess::NormalExit && reader.exitCode() == 0;
    return isRead ? TStatus() : DamagedError();
}

static TResult<TStringList> ReadNames(CDatabase& database, const std::string& query) {
    TResult<CStatement> select = database.Prepare(query);
    if (!select)
        return select.Error();
    TStringList names;
    for (;;) {
        const TResult<bool> row = select->Step();
        if (!row)
            return row.Error();
        if (!*row)
            return names;
        names.push_back(select->GetText(0));
    }
}

// Leaves out the columns that the former table lacks: without them it is like one of an earlier version.
static TStatus CopyTable(CDatabase& database, const std::string& table) {
    const auto columnsIn = [&](const char* schema) {
        return ReadNames(database, SafeFormat("SELECT name FROM pragma_table_info('%s', '%s')", table, schema));
    };
    const TResult<TStringList> own = columnsIn("main");
    const TResult<TStringList> former = columnsIn("former");
    if (!own || !former)
        return own ? former.Error() : own.Error();
    if (former->empty())
        return TableError(table);
    std::string columns;
    for (const std::string& column : *own) {
        if (FindStringNoCase(column, *former))
            AppendToList(columns, ", ", SafeFormat("[%s]", column));
        else if (TStatus dropped =
                     database.Execute(SafeFormat("ALTER TABLE main.[%s] DROP COLUMN [%s]", table, column));
                 !dropped)
            return dropped;
    }
    return database.Execute(SafeFormat("INSERT INTO main.[%s] (%s) SELECT %s FROM former.[%s] ORDER BY rowid", table,
                                       columns, columns, table));
}

static TStatus MakeDatabase(const fs::path& path, const fs::path& tables, const std::string& original) {
    TResult<CDatabase> database = CDatabase::Open(path, EOpenDatabase::Create);
    if (!database)
        return database.Error();
    if (TStatus created = CreateXRayTables(*database, {}); !created)
        return created;
    TResult<CStatement> attach = database->Prepare("ATTACH ? AS former");
    if (!attach)
        return attach.Error();
    attach->Bind(1, tables.string());
    if (TStatus attached = attach->Run(); !attached)
        return attached;
    return Transact(*database, [&]() -> TStatus {
        const TResult<TStringList> names =
            ReadNames(*database, "SELECT name FROM main.sqlite_schema WHERE type = 'table'");
        if (!names)
            return names.Error();
        for (const std::string& table : *names)
            if (TStatus copied = CopyTable(*database, table); !copied)
                return copied;
        return AppendRows(*database, "DBProperties", std::vector{TDataSetProperty{ORIGINAL, original}});
    });
}

// The original has one of the two names at every moment, where the file system has links.
static TStatus TakePlace(const fs::path& path, const fs::path& former, const fs::path& converted) {
    std::error_code error;
    fs::permissions(converted, fs::status(path, error).permissions(), error);
    fs::create_hard_link(path, former, error);
    if (error)
        fs::rename(path, former, error);
    if (error)
        return SystemError(error.value());
    fs::rename(converted, path, error);
    if (!error)
        return {};
    std::error_code ignored;
    if (fs::exists(path, ignored))
        fs::remove(former, ignored);
    else
        fs::rename(former, path, ignored);
    return SystemError(error.value());
}

TStatus ConvertFormerDatabase(const fs::path& path) {
    const fs::path former = FreePathBeside(path, ".former");
    const fs::path tables = FreePathBeside(path, ".tables");
    const fs::path converted = FreePathBeside(path, ".new");
    TStatus status = ReadTables(path, tables);
    if (status)
        status = MakeDatabase(converted, tables, former.filename().string());
    if (status)
        status = TakePlace(path, former, converted);
    (void)RemoveFile(tables);
    (void)RemoveFile(converted);
    return status ? status
                  : TError{status.Error().code, SafeFormat(LoadText(IDS_XRAY_DB_FORMER_ENGINE), status.Error().text)};
}

std::optional<fs::path> TakeFormerDatabase(CDatabase& database) {
    TResult<CStatement> take = database.Prepare("DELETE FROM DBProperties WHERE Name = ? RETURNING Value");
    if (!take)
        return std::nullopt;
    take->Bind(1, ORIGINAL);
    const TResult<bool> row = take->Step();
    if (!row || !*row)
        return std::nullopt;
    const fs::path original = take->GetText(0);
    return take->Step() ? std::optional(original) : std::nullopt; // the change counts once the statement is done
}
