#include "xraydata/XRayDataFile.h"

#include "platform/Database.h"
#include "platform/Files.h"
#include "platform/Text.h"
#include "xraydata/DataSetProperties.h"
#include "xraydata/Symbols.h"
#include "xraydata/TableRows.h"

// Each row is described once, by the definitions of its columns in their order. They are the peer's to the letter,
// "INTERER" and blanks included. Reading goes by the order alone, and takes every value.

static std::vector<std::string> CoefficientColumns(const char* name) {
    std::vector<std::string> columns;
    for (int number = 1; number <= LAST_ABSORBER; ++number)
        columns.push_back(SafeFormat("%s%d REAL NOT NULL", name, number));
    return columns;
}

static void Coefficients(CRowFields& fields, const std::vector<std::string>& columns, TAbsorberCoefficients& values) {
    for (int number = 1; number <= LAST_ABSORBER; ++number)
        fields.Value(columns[number - 1], values[number]);
}

static const std::vector<std::string> MU_COLUMNS = CoefficientColumns("mu");
static const std::vector<std::string> TAU_COLUMNS = CoefficientColumns("tau");

static void Describe(CRowFields& fields, TXRayElement& row) {
    fields.Value("Atomic INTEGER PRIMARY KEY NOT NULL", row.Atomic);
    fields.Named("AnalytSeries VARCHAR(2)", row.AnalytSeries, SeriesName, SeriesFromName);
    fields.Value("ConcCoef REAL NOT NULL ", row.ConcCoef);
}

static void Describe(CRowFields& fields, TCharacterLine& row) {
    fields.Value("Used INTERER NOT NULL", row.Used);
    fields.Value("Atomic INTEGER NOT NULL", row.Atomic);
    std::string name = row.Name();
    fields.Value("Line VARCHAR(8) NOT NULL", name);
    row.SetName(name);
    fields.Named("Edge VARCHAR(4)", row.Edge, EdgeName, EdgeFromName);
    fields.Value("Energy REAL NOT NULL", row.Energy);
    fields.Value("Probability REAL NOT NULL", row.Probability);
    fields.Value("Intensity REAL NOT NULL", row.Intensity);
    fields.Value("Effect REAL NOT NULL", row.Effect);
    fields.Value("EscapeIntensity REAL NOT NULL", row.EscapeIntensity);
    Coefficients(fields, MU_COLUMNS, row.mu);
}

static void Describe(CRowFields& fields, TAbsorptionEdge& row) {
    fields.Value("Atomic INTEGER NOT NULL", row.Atomic);
    fields.Named("Edge VARCHAR(4) NOT NULL", row.Edge, EdgeName, EdgeFromName);
    fields.Value("Energy REAL NOT NULL", row.Energy);
    fields.Value("FluorYield REAL NOT NULL", row.FluorYield);
    fields.Value("JumpRatio REAL NOT NULL ", row.JumpRatio);
}

static void Describe(CRowFields& fields, TPrimaryBeamLine& row) {
    fields.Value("Energy REAL NOT NULL", row.Energy);
    fields.Value("Intensity REAL NOT NULL", row.Intensity);
    Coefficients(fields, MU_COLUMNS, row.mu);
    Coefficients(fields, TAU_COLUMNS, row.tau);
}

static void Describe(CRowFields& fields, TPrimaryBeamSeries& row) {
    fields.Value("Atomic INTEGER NOT NULL", row.Atomic);
    fields.Named("Series VARCHAR(2) NOT NULL ", row.Series, SeriesName, SeriesFromName);
}

static void Describe(CRowFields& fields, TEnergyEffect& row) {
    fields.Value("Energy REAL NOT NULL", row.Energy);
    fields.Value("Effect REAL NOT NULL ", row.Effect);
}

static void Describe(CRowFields& fields, TCosterKronigProbability& row) {
    fields.Value("Atomic INTEGER NOT NULL", row.Atomic);
    fields.Named("SrcEdge VARCHAR(4) NOT NULL", row.SrcEdge, EdgeName, EdgeFromName);
    fields.Named("DstEdge VARCHAR(4) NOT NULL", row.DstEdge, EdgeName, EdgeFromName);
    fields.Value("Probability REAL NOT NULL ", row.Probability);
}

static void Describe(CRowFields& fields, TDataSetProperty& row) {
    fields.Value("Name VARCHAR(32)", row.Name);
    fields.Value("Value VARCHAR(256) ", row.Value);
}

template<class TRow>
static std::vector<TColumn> ColumnsOfTable(const std::vector<TRow>&) {
    CRowFields fields(CRowFields::EDirection::Write);
    TRow row;
    Describe(fields, row);
    return fields.Columns();
}

// Hands every table to `exchange` with its name and its rows; ends at the first failure.
template<class TDataSet, class TProperties, class TExchange>
static TStatus ExchangeTables(TDataSet& dataSet, TProperties& properties, TExchange exchange) {
    TStatus status;
    const auto table = [&](const char* name, auto& rows) {
        if (status)
            status = exchange(name, rows);
    };
    table("Elements", dataSet.Elements);
    table("CharacterLines", dataSet.CharacterLines);
    table("AbsorptionEdges", dataSet.AbsorptionEdges);
    table("PrimaryBeamLines", dataSet.PrimaryBeamLines);
    table("PrimaryBeamSeries", dataSet.PrimaryBeamSeries);
    table("DetectorEffects", dataSet.DetectorEffects);
    table("NonEscapeEffects", dataSet.NonEscapeEffects);
    table("CosterKronigTotalProbabs", dataSet.CosterKronigTotalProbabs);
    table("DBProperties", properties);
    return status;
}

static TStatus WriteTables(CDatabase& database, const TXRayDataSet& dataSet) {
    const std::vector<TDataSetProperty> properties = PropertiesOf(dataSet, "Sprax X-Ray Database");
    const auto writeTable = [&](const char* name, const auto& rows) -> TStatus {
        const std::vector<TColumn> columns = ColumnsOfTable(rows);
        const std::string definition = SafeFormat("CREATE TABLE %s (%s);", name, JoinColumns(columns, "%s"));
        if (TStatus created = database.Execute(definition); !created)
            return created;
        TResult<CStatement> insert =
            database.Prepare(SafeFormat("INSERT INTO %s VALUES (%s);", name, JoinColumns(columns, "?")));
        if (!insert)
            return insert.Error();
        for (auto row : rows) {
            CRowFields fields(CRowFields::EDirection::Write, &*insert);
            Describe(fields, row);
            if (TStatus written = insert->Run(); !written)
                return written;
        }
        return {};
    };
    return Transact(database, [&] { return ExchangeTables(dataSet, properties, writeTable); });
}

TStatus WriteXRayDataFile(const std::filesystem::path& path, const TXRayDataSet& dataSet) {
    CReplacementFile file;
    if (TStatus created = file.Create(path); !created)
        return created;
    {
        TResult<CDatabase> database = CDatabase::Open(file.TemporaryPath(), EOpenDatabase::CreateUtf16);
        if (!database)
            return database.Error();
        if (TStatus written = WriteTables(*database, dataSet); !written)
            return written;
        if (TStatus compacted = database->Execute("VACUUM;"); !compacted)
            return compacted;
    }
    return file.Commit();
}

TResult<TXRayDataSet> ReadXRayDataFile(const std::filesystem::path& path) {
    TResult<CDatabase> database = CDatabase::Open(path, EOpenDatabase::ReadOnly);
    if (!database)
        return database.Error();
    TXRayDataSet dataSet;
    std::vector<TDataSetProperty> properties;
    const auto readTable = [&](const char* name, auto& rows) -> TStatus {
        TResult<CStatement> select = database->Prepare(SafeFormat("SELECT * FROM %s;", name));
        if (!select)
            return select.Error();
        if (const int columns = std::ssize(ColumnsOfTable(rows)); select->ColumnCount() != columns)
            return TError{ERROR_DAMAGED,
                          SafeFormat("Table %s has %d columns, not %d.", name, select->ColumnCount(), columns)};
        TResult<bool> row = select->Step();
        for (; row && *row; row = select->Step()) {
            CRowFields fields(CRowFields::EDirection::Read, &*select);
            Describe(fields, rows.emplace_back());
        }
        return row ? TStatus() : row.Error();
    };
    if (TStatus read = ExchangeTables(dataSet, properties, readTable); !read)
        return read.Error();
    for (const auto& [name, value] : properties)
        ApplyProperty(dataSet, name, value);
    dataSet.SortTables();
    return dataSet;
}
