#include "xraydata/WyvDatabase.h"

#include "platform/Resources.h"
#include "xraydata/DerivedIntensities.h"
#include "xraydata/FormerDatabase.h"
#include "xraydata/Ids.h"
#include "xraydata/ReferenceTables.h"
#include "xraydata/Symbols.h"

static constexpr TIdName I_FROM_P_NAMES[] = {{I_FROM_P_MAIN_LINE, "P/PL"}, {I_FROM_P_MODEL, "FPA100"}};

const char* IFromPName(int32_t code) {
    return NameOfId(I_FROM_P_NAMES, code);
}
int32_t IFromPCode(std::string_view name) {
    return IdOfName(I_FROM_P_NAMES, name);
}

void Exchange(CRowFields& fields, TChemicalProperties& row) {
    fields.Key("AtNumb", row.AtNumb);
    fields.Value("Symbol", row.Symbol);
    fields.Value("Name", row.Name);
    fields.Value("AtWt", row.AtWt);
    fields.Value("Density", row.Density);
    fields.Value("Xtal", row.Xtal);
    fields.Value("ConcentrationCoeff", row.ConcentrationCoeff);
    fields.Value("FillOrbital", row.FillOrbital);
    fields.Value("Melt", row.Melt);
    fields.Value("Boil", row.Boil);
    fields.Value("Stranger", row.Stranger);
    fields.Value("OxStates", row.OxStates);
    fields.Value("Klead", row.Klead);
    fields.Value("AssocPrint", row.AssocPrint);
    fields.Value("AssocGrossFormula", row.AssocGrossFormula);
    fields.Value("I_from_P", row.I_from_P);
}

static void Exchange(CRowFields& fields, TXrayRecord& row) {
    fields.Key("Xkey", row.Xkey);
    fields.Value("ANumb", row.ANumb);
    fields.Value("Line", row.Line);
    fields.Value("Edge", row.Edge);
    fields.Value("Energy", row.Energy);
    fields.Value("Intensity", row.Intensity);
    fields.Value("NewProbability", row.NewProbability);
    fields.Value("NewIntensityUsual", row.NewIntensityUsual);
    fields.Value("NewIntensityLight", row.NewIntensityLight);
    fields.Value("Use", row.Use);
    fields.Value("Effect", row.Effect);
}

template<class TRecord>
TResult<std::vector<TRecord>> SelectRecords(const CDatabase& database, std::string_view condition,
                                            const std::vector<TSqlValue>& values, std::string_view order) {
    return ReadRows<TRecord>(database, TRecord::TABLE, SafeFormat("WHERE %s ORDER BY %s", condition, order), values);
}

template<class TRecord>
std::optional<TRecord> FindRecord(const CDatabase& database, std::string_view condition,
                                  const std::vector<TSqlValue>& values) {
    const TResult<std::vector<TRecord>> found = SelectRecords<TRecord>(database, condition, values, "rowid LIMIT 1");
    return found && !found->empty() ? std::optional(found->front()) : std::nullopt;
}

template<class TRecord>
TStatus UpdateRecord(CDatabase& database, TRecord record) {
    const std::vector<TColumn> columns = ColumnsOf<TRecord>(CRowFields::EDirection::Write);
    TResult<CStatement> update = database.Prepare(SafeFormat("UPDATE [%s] SET %s WHERE [%s] = ?1", TRecord::TABLE,
                                                             JoinColumns(columns, "[%s] = ?"), columns.front().name));
    if (!update)
        return update.Error();
    CRowFields fields(CRowFields::EDirection::Write, &*update);
    Exchange(fields, record);
    if (TStatus written = update->Run(); !written)
        return written;
    return database.ChangedRows() > 0 ? TStatus() : TableError(TRecord::TABLE);
}

template TResult<std::vector<TChemicalProperties>> SelectRecords(const CDatabase&, std::string_view,
                                                                 const std::vector<TSqlValue>&, std::string_view);
template TResult<std::vector<TXrayRecord>> SelectRecords(const CDatabase&, std::string_view,
                                                         const std::vector<TSqlValue>&, std::string_view);
template std::optional<TChemicalProperties> FindRecord(const CDatabase&, std::string_view,
                                                       const std::vector<TSqlValue>&);
template std::optional<TXrayRecord> FindRecord(const CDatabase&, std::string_view, const std::vector<TSqlValue>&);
template TStatus UpdateRecord(CDatabase&, TChemicalProperties);
template TStatus UpdateRecord(CDatabase&, TXrayRecord);

static TResult<int32_t> KeyOfNewLine(CDatabase& database) {
    TResult<CStatement> select = database.Prepare("SELECT (MAX(Xkey) + 19) / 10 * 10 FROM XRays");
    if (!select)
        return select.Error();
    const TResult<bool> row = select->Step();
    return row ? TResult(select->GetInt(0)) : row.Error();
}

static TStatus CopyLine(CDatabase& database, int32_t from, int32_t to) {
    const TResult<CStatement> all = database.Prepare("SELECT * FROM XRays");
    if (!all)
        return all.Error();
    std::string columns;
    std::string values;
    for (int column = 0; column < all->ColumnCount(); ++column) {
        const std::string name = SafeFormat(column ? ", [%s]" : "[%s]", all->ColumnName(column));
        columns += name;
        values += EqualNoCase(all->ColumnName(column), "Xkey") ? (column ? ", ?1" : "?1") : name;
    }

    TResult<CStatement> insert =
        database.Prepare(SafeFormat("INSERT INTO XRays (%s) SELECT %s FROM XRays WHERE Xkey = ?2", columns, values));
    if (!insert)
        return insert.Error();
    insert->Bind(1, to);
    insert->Bind(2, from);
    return insert->Run();
}

TResult<int32_t> AddLineCopy(CDatabase& database, TXrayRecord record) {
    const TResult<int32_t> key = KeyOfNewLine(database);
    if (!key)
        return key;
    const TStatus added = Transact(database, [&] {
        const TStatus copied = CopyLine(database, std::exchange(record.Xkey, *key), *key);
        return copied ? UpdateRecord(database, record) : copied;
    });
    return added ? key : added.Error();
}

TStatus DeleteLine(CDatabase& database, int32_t key) {
    TResult<CStatement> remove = database.Prepare("DELETE FROM XRays WHERE Xkey = ?");
    if (!remove)
        return remove.Error();
    remove->Bind(1, key);
    return remove->Run();
}

// Opens the file when all of it can be read.
static TResult<CDatabase> OpenWhole(const std::filesystem::path& path) {
    TResult<CDatabase> database = CDatabase::Open(path, EOpenDatabase::ReadWrite);
    if (!database)
        return database.Error();
    TResult<CStatement> check = database->Prepare("PRAGMA quick_check(1)");
    const TResult<bool> row = check ? check->Step() : check.Error();
    if (!row)
        return row.Error();
    if (check->GetText(0) != "ok")
        return TError{ERROR_DAMAGED, check->GetText(0)};
    return database;
}

TResult<CWyvDatabase> CWyvDatabase::Open(const std::filesystem::path& path) {
    TResult<CFileLock> lock = CFileLock::Take(path);
    if (!lock)
        return lock.Error();
    if (IsFormerDatabase(path))
        if (const TStatus converted = ConvertFormerDatabase(path); !converted)
            return converted.Error();
    TResult<CDatabase> opened = OpenWhole(path);
    if (!opened && opened.Error().code == ERROR_DAMAGED)
        return DamagedError();
    if (!opened)
        return opened.Error();

    CWyvDatabase database;
    static_cast<CDatabase&>(database) = std::move(*opened);
    database.m_lock = std::move(*lock);
    database.m_path = path;
    if (const TStatus upgraded = UpgradeXRayDatabase(database); !upgraded)
        return upgraded.Error();
    if (const auto lines = SelectRecords<TXrayRecord>(database, "FALSE"); !lines)
        return lines.Error();
    if (const auto elements = SelectRecords<TChemicalProperties>(database, "FALSE"); !elements)
        return elements.Error();
    return database;
}
