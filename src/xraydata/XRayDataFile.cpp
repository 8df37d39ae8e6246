#include "xraydata/XRayDataFile.h"

#include "platform/Database.h"
#include "platform/Files.h"
#include "platform/Text.h"
#include "xraydata/DataSetProperties.h"
#include "xraydata/Symbols.h"

#include <concepts>

namespace {

// Binds the fields of a row in the order of the columns.
class CXRayRowWriter {
  public:
    explicit CXRayRowWriter(CStatement& statement) : m_statement(statement) {}

    void Value(int32_t value) { m_statement.Bind(++m_column, value); }
    void Value(bool value) { m_statement.Bind(++m_column, int32_t{value}); }
    void Value(double value) { m_statement.Bind(++m_column, value); }
    void Value(const std::string& text) { m_statement.Bind(++m_column, text); }
    void Name(int32_t id, const char* (*nameOf)(int32_t), int32_t (*)(std::string_view)) { Value(nameOf(id)); }
    void LineName(const TCharacterLine& line) { Value(line.Name()); }
    void Coefficients(const TAbsorberCoefficients& coefficients) {
        for (int number = 1; number <= LAST_ABSORBER; ++number)
            Value(coefficients[number]);
    }

  private:
    void Value(const char* text) { m_statement.Bind(++m_column, text); }

    CStatement& m_statement;
    int m_column = 0;
};

// Reads the fields of a row from a query's result. Unknown names become 0.
class CXRayRowReader {
  public:
    explicit CXRayRowReader(const CStatement& statement) : m_statement(statement) {}

    void Value(int32_t& value) { value = m_statement.GetInt(m_column++); }
    void Value(bool& value) { value = m_statement.GetInt(m_column++) != 0; }
    void Value(double& value) { value = m_statement.GetDouble(m_column++); }
    void Value(std::string& text) { text = m_statement.GetText(m_column++); }
    void Name(int32_t& id, const char* (*)(int32_t), int32_t (*idOf)(std::string_view)) {
        id = idOf(m_statement.GetText(m_column++));
    }
    void LineName(TCharacterLine& line) { line.SetName(m_statement.GetText(m_column++)); }
    void Coefficients(TAbsorberCoefficients& coefficients) {
        for (int number = 1; number <= LAST_ABSORBER; ++number)
            Value(coefficients[number]);
    }

  private:
    const CStatement& m_statement;
    int m_column = 0;
};

} // namespace

// One description of each row for both directions: the fields in the order of the columns.
template<class T, class TRow>
concept RowOf = std::same_as<std::remove_const_t<T>, TRow>;

static void Exchange(auto& stream, RowOf<TXRayElement> auto& row) {
    stream.Value(row.Atomic);
    stream.Name(row.AnalytSeries, SeriesName, SeriesFromName);
    stream.Value(row.ConcCoef);
}

static void Exchange(auto& stream, RowOf<TCharacterLine> auto& row) {
    stream.Value(row.Used);
    stream.Value(row.Atomic);
    stream.LineName(row);
    stream.Name(row.Edge, EdgeName, EdgeFromName);
    stream.Value(row.Energy);
    stream.Value(row.Probability);
    stream.Value(row.Intensity);
    stream.Value(row.Effect);
    stream.Value(row.EscapeIntensity);
    stream.Coefficients(row.mu);
}

static void Exchange(auto& stream, RowOf<TAbsorptionEdge> auto& row) {
    stream.Value(row.Atomic);
    stream.Name(row.Edge, EdgeName, EdgeFromName);
    stream.Value(row.Energy);
    stream.Value(row.FluorYield);
    stream.Value(row.JumpRatio);
}

static void Exchange(auto& stream, RowOf<TPrimaryBeamLine> auto& row) {
    stream.Value(row.Energy);
    stream.Value(row.Intensity);
    stream.Coefficients(row.mu);
    stream.Coefficients(row.tau);
}

static void Exchange(auto& stream, RowOf<TPrimaryBeamSeries> auto& row) {
    stream.Value(row.Atomic);
    stream.Name(row.Series, SeriesName, SeriesFromName);
}

static void Exchange(auto& stream, RowOf<TEnergyEffect> auto& row) {
    stream.Value(row.Energy);
    stream.Value(row.Effect);
}

static void Exchange(auto& stream, RowOf<TCosterKronigProbability> auto& row) {
    stream.Value(row.Atomic);
    stream.Name(row.SrcEdge, EdgeName, EdgeFromName);
    stream.Name(row.DstEdge, EdgeName, EdgeFromName);
    stream.Value(row.Probability);
}

static void Exchange(auto& stream, RowOf<TDataSetProperty> auto& row) {
    stream.Value(row.Name);
    stream.Value(row.Value);
}

static std::string CoefficientColumns(const char* name) {
    std::string columns;
    for (int number = 1; number <= LAST_ABSORBER; ++number)
        columns += SafeFormat(", %s%d REAL NOT NULL", name, number);
    return columns;
}

// Hands every table to `exchange` with its name, its number of columns, their definition and its rows; ends at the
// first failure. The definitions are the peer's to the letter, "INTERER" included.
template<class TDataSet, class TProperties, class TExchange>
static TStatus ExchangeTables(TDataSet& dataSet, TProperties& properties, TExchange exchange) {
    TStatus status;
    const auto table = [&](const char* name, int columns, const std::string& definition, auto& rows) {
        if (status)
            status = exchange(name, columns, definition, rows);
    };
    table("Elements", 3, "Atomic INTEGER PRIMARY KEY NOT NULL, AnalytSeries VARCHAR(2), ConcCoef REAL NOT NULL ",
          dataSet.Elements);
    table("CharacterLines", 9 + LAST_ABSORBER,
          "Used INTERER NOT NULL, Atomic INTEGER NOT NULL, Line VARCHAR(8) NOT NULL, Edge VARCHAR(4), "
          "Energy REAL NOT NULL, Probability REAL NOT NULL, Intensity REAL NOT NULL, Effect REAL NOT NULL, "
          "EscapeIntensity REAL NOT NULL" +
              CoefficientColumns("mu"),
          dataSet.CharacterLines);
    table("AbsorptionEdges", 5,
          "Atomic INTEGER NOT NULL, Edge VARCHAR(4) NOT NULL, Energy REAL NOT NULL, FluorYield REAL NOT NULL, "
          "JumpRatio REAL NOT NULL ",
          dataSet.AbsorptionEdges);
    table("PrimaryBeamLines", 2 + 2 * LAST_ABSORBER,
          "Energy REAL NOT NULL, Intensity REAL NOT NULL" + CoefficientColumns("mu") + CoefficientColumns("tau"),
          dataSet.PrimaryBeamLines);
    table("PrimaryBeamSeries", 2, "Atomic INTEGER NOT NULL, Series VARCHAR(2) NOT NULL ", dataSet.PrimaryBeamSeries);
    table("DetectorEffects", 2, "Energy REAL NOT NULL, Effect REAL NOT NULL ", dataSet.DetectorEffects);
    table("NonEscapeEffects", 2, "Energy REAL NOT NULL, Effect REAL NOT NULL ", dataSet.NonEscapeEffects);
    table("CosterKronigTotalProbabs", 4,
          "Atomic INTEGER NOT NULL, SrcEdge VARCHAR(4) NOT NULL, DstEdge VARCHAR(4) NOT NULL, "
          "Probability REAL NOT NULL ",
          dataSet.CosterKronigTotalProbabs);
    table("DBProperties", 2, "Name VARCHAR(32), Value VARCHAR(256) ", properties);
    return status;
}

static TStatus WriteTables(CDatabase& database, const TXRayDataSet& dataSet) {
    const std::vector<TDataSetProperty> properties = PropertiesOf(dataSet, "Sprax X-Ray Database");
    const auto writeTable = [&](const char* name, int columns, const std::string& definition,
                                const auto& rows) -> TStatus {
        if (TStatus created = database.Execute(SafeFormat("CREATE TABLE %s (%s);", name, definition)); !created)
            return created;
        std::string places = "?";
        for (int column = 1; column < columns; ++column)
            places += ", ?";
        TResult<CStatement> insert = database.Prepare(SafeFormat("INSERT INTO %s VALUES (%s);", name, places));
        if (!insert)
            return insert.Error();
        for (const auto& row : rows) {
            CXRayRowWriter writer(*insert);
            Exchange(writer, row);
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
    const auto readTable = [&](const char* name, int columns, const std::string&, auto& rows) -> TStatus {
        TResult<CStatement> select = database->Prepare(SafeFormat("SELECT * FROM %s;", name));
        if (!select)
            return select.Error();
        if (select->ColumnCount() != columns)
            return TError{ERROR_DAMAGED,
                          SafeFormat("Table %s has %d columns, not %d.", name, select->ColumnCount(), columns)};
        for (;;) {
            const TResult<bool> step = select->Step();
            if (!step)
                return step.Error();
            if (!*step)
                return {};
            CXRayRowReader reader(*select);
            Exchange(reader, rows.emplace_back());
        }
    };
    if (TStatus read = ExchangeTables(dataSet, properties, readTable); !read)
        return read.Error();
    for (const auto& [name, value] : properties)
        ApplyProperty(dataSet, name, value);
    dataSet.SortTables();
    return dataSet;
}
