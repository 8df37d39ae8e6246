#include "xraydata/FormerDatabase.h"

#include "common/Paths.h"
#include "common/TextLists.h"
#include "platform/Resources.h"
#include "xraydata/Ids.h"
#include "xraydata/ReferenceTables.h"
#include "xraydata/XRayDatabase.h"

#include <QFile>
#include <QProcess>

#include <sqlite3.h>

#include <cerrno>
#include <cstdlib>
#include <fstream>

namespace fs = std::filesystem;

static constexpr const char* READER = "read_former_database";
static constexpr const char* ORIGINAL = "Former file"; // a row of the properties, until the user knows
static constexpr int LONGEST_WAIT = 30'000;            // ms; the reader limits its own work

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
    if (!reader.waitForStarted())
        return TError{ERROR_OWN_TEXT, reader.errorString().toStdString()};
    if (!reader.waitForFinished(LONGEST_WAIT))
        return SystemError(ETIMEDOUT);
    if (reader.exitStatus() != QProcess::NormalExit || reader.exitCode() == EXIT_FAILURE)
        return DamagedError();
    return reader.exitCode() == EXIT_SUCCESS ? TStatus() : SystemError(reader.exitCode());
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
    const TStatus copied = database.Execute(SafeFormat(
        "INSERT INTO main.[%s] (%s) SELECT %s FROM former.[%s] ORDER BY rowid", table, columns, columns, table));
    const bool isKeyDoubled = !copied && (sqlite3_errcode(database.Handle()) & 0xFF) == SQLITE_CONSTRAINT;
    return isKeyDoubled ? TableError(table) : copied;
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
    // A new file that is not whole is never used, so nothing need be on the disk before its end.
    if (TStatus hastened = database->Execute("PRAGMA journal_mode = MEMORY; PRAGMA synchronous = OFF"); !hastened)
        return hastened;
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

// Brings the new file up to date, before it takes the place of one that may be damaged.
static TStatus CheckDatabase(const fs::path& path) {
    const TResult<CWyvDatabase> database = CWyvDatabase::Open(path);
    if (!database)
        return database.Error();
    const TResult<TReferenceData> data = LoadXRayDataSets(*database);
    // A compound's wrong formula is no damage: the user can mend it in the program.
    return !data && data.Error().code == ERROR_DAMAGED ? data.Error() : TStatus();
}

// Whenever the program or the computer stops, the database's name has a whole file, old or new.
static TStatus TakePlace(CReplacementFile& converted, const fs::path& path, const fs::path& former) {
    std::error_code noLinks;
    fs::create_hard_link(path, former, noLinks);
    if (noLinks) {
        const TResult<std::string> content = ReadWholeFile(path);
        if (const TStatus copied = content ? ReplaceWholeFile(former, *content) : content.Error(); !copied)
            return copied;
    }
    const TStatus replaced = converted.Commit();
    if (!replaced)
        (void)RemoveFile(former);
    return replaced;
}

static TStatus Convert(const fs::path& path) {
    static constexpr const char* ENDING = ".former";
    // A program that was killed just before the end has left a second name of the original.
    std::error_code ignored;
    if (fs::equivalent(path, path.string() + ENDING, ignored))
        fs::remove(path.string() + ENDING, ignored);
    const fs::path former = FreePathBeside(path, ENDING);
    CReplacementFile tables; // in between, and never committed
    CReplacementFile converted;
    if (const TStatus created = tables.Create(path.string() + ".tables"); !created)
        return created;
    if (const TStatus created = converted.Create(path); !created)
        return created;
    TStatus status = ReadTables(path, tables.TemporaryPath());
    if (status)
        status = MakeDatabase(converted.TemporaryPath(), tables.TemporaryPath(), former.filename().string());
    if (status)
        status = CheckDatabase(converted.TemporaryPath());
    return status ? TakePlace(converted, path, former) : status;
}

TStatus ConvertFormerDatabase(const fs::path& path) {
    std::error_code ignored;
    const TStatus status = Convert(fs::canonical(path, ignored));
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
