#pragma once

#include "platform/Text.h"
#include "xraydata/WyvDatabase.h"
#include "xraydata/XRayDataSet.h"

#include <cmath>
#include <string>
#include <string_view>
#include <vector>

// Rows of the reference database as records. Each kind of record is described once, in a function
// Exchange(CRowFields&, TRow&) that names its columns in order; the same description lists, writes and reads them.
// Single-precision columns are rounded in both directions, so that a value read equals the value written.

struct TColumn {
    std::string name;
    const char* type;
};

class CRowFields {
  public:
    enum class EDirection { Write, Read };

    // Without a statement the columns are listed.
    explicit CRowFields(EDirection direction, CStatement* statement = nullptr)
        : m_isReading(direction == EDirection::Read), m_statement(statement) {}

    // A number other than 0 is appended to the column's name, as in "e1" to "e92".
    template<class TValue>
    void Value(std::string_view name, TValue& value, int number = 0) {
        if (!m_statement)
            m_columns.push_back({std::string(name) + (number ? std::to_string(number) : ""), TypeOf(value)});
        else if (m_isReading)
            Read(value, m_position++);
        else
            m_statement->Bind(++m_position, value);
    }
    void Key(std::string_view name, int32_t& value) {
        Value(name, value);
        if (!m_statement)
            m_columns.back().type = "INTEGER PRIMARY KEY";
    }
    void Single(std::string_view name, double& value, int number = 0) {
        auto single = static_cast<float>(value);
        Value(name, single, number);
        value = single;
    }
    void Coefficients(std::string_view name, TAbsorberCoefficients& coefficients) {
        for (int number = 1; number <= LAST_ABSORBER; ++number)
            Single(name, coefficients[number], number);
    }
    // A number that the file holds as a name; one that is unknown becomes 0.
    void Named(std::string_view name, int32_t& id, const char* (*nameOf)(int32_t), int32_t (*idOf)(std::string_view)) {
        std::string text = nameOf(id);
        Value(name, text);
        id = idOf(text);
    }

    // Skips a row that is being read when the condition is false. It then gives false, and the caller leaves the
    // remaining columns alone.
    bool Needs(bool condition) {
        m_isSkipped = IsReadingRow() && !condition;
        return !m_isSkipped;
    }
    bool NeedsAbsorber(int32_t number) { return Needs(number >= 1 && number <= LAST_ABSORBER); }

    bool IsReading() const { return m_isReading; }
    bool IsSkipped() const { return m_isSkipped; }
    // Whether every value that was read had the type of its member. Texts may be missing.
    bool IsValid() const { return m_isValid; }
    const std::vector<TColumn>& Columns() const { return m_columns; }

  private:
    static const char* TypeOf(bool) { return "BOOLEAN"; }
    static const char* TypeOf(int32_t) { return "INTEGER"; }
    static const char* TypeOf(float) { return "FLOAT"; }
    static const char* TypeOf(double) { return "DOUBLE"; }
    static const char* TypeOf(const std::string&) { return "TEXT COLLATE NOCASE"; }

    bool IsReadingRow() const { return m_isReading && m_statement; }
    void Check(bool isValid) { m_isValid = m_isValid && isValid; }

    void Read(int32_t& value, int column) {
        const int64_t stored = m_statement->GetInt64(column);
        value = static_cast<int32_t>(stored);
        Check(m_statement->StoredType(column) == EStoredType::Integer && value == stored);
    }
    void Read(bool& value, int column) {
        value = m_statement->GetInt64(column) != 0;
        Check(m_statement->StoredType(column) == EStoredType::Integer);
    }
    void Read(double& value, int column) {
        value = m_statement->GetDouble(column);
        Check(m_statement->StoredType(column) == EStoredType::Real && std::isfinite(value));
    }
    void Read(float& value, int column) {
        value = static_cast<float>(m_statement->GetDouble(column));
        Check(m_statement->StoredType(column) == EStoredType::Real && std::isfinite(value));
    }
    void Read(std::string& value, int column) {
        value = m_statement->GetText(column);
        Check(m_statement->StoredType(column) == EStoredType::Text || m_statement->IsNull(column));
    }

    const bool m_isReading;
    CStatement* const m_statement;
    int m_position = 0;
    bool m_isSkipped = false;
    bool m_isValid = true;
    std::vector<TColumn> m_columns;
};

template<class TRow>
std::vector<TColumn> ColumnsOf(CRowFields::EDirection direction) {
    CRowFields fields(direction);
    TRow row;
    Exchange(fields, row);
    return fields.Columns();
}

// Each column's name and type through a pattern like "[%s] = ?", with commas between them.
std::string JoinColumns(const std::vector<TColumn>& columns, std::string_view pattern);

// "The table cannot be read", for a column that is missing or a value of another type.
TError TableError(std::string_view table);

// All rows in the table's order, or those of a condition with its order.
template<class TRow>
TResult<std::vector<TRow>> ReadRows(const CDatabase& database, std::string_view table,
                                    std::string_view condition = "ORDER BY rowid",
                                    const std::vector<TSqlValue>& values = {}) {
    const std::string columns = JoinColumns(ColumnsOf<TRow>(CRowFields::EDirection::Read), "[%s]");
    TResult<CStatement> select = database.Prepare(SafeFormat("SELECT %s FROM [%s] %s", columns, table, condition));
    if (!select)
        return select.Error();
    int position = 0;
    for (const TSqlValue& value : values)
        std::visit([&](const auto& content) { select->Bind(++position, content); }, value);

    std::vector<TRow> rows;
    TResult<bool> row = select->Step();
    for (; row && *row; row = select->Step()) {
        CRowFields fields(CRowFields::EDirection::Read, &*select);
        Exchange(fields, rows.emplace_back());
        if (!fields.IsValid())
            return TableError(table);
        if (fields.IsSkipped())
            rows.pop_back();
    }
    if (!row)
        return row.Error();
    return rows;
}

template<class TRow>
TStatus AppendRows(CDatabase& database, std::string_view table, const std::vector<TRow>& rows) {
    const std::vector<TColumn> columns = ColumnsOf<TRow>(CRowFields::EDirection::Write);
    TResult<CStatement> insert = database.Prepare(SafeFormat("INSERT INTO [%s] (%s) VALUES (%s)", table,
                                                             JoinColumns(columns, "[%s]"), JoinColumns(columns, "?")));
    if (!insert)
        return insert.Error();
    for (TRow row : rows) {
        CRowFields fields(CRowFields::EDirection::Write, &*insert);
        Exchange(fields, row);
        if (TStatus written = insert->Run(); !written)
            return written;
    }
    return {};
}
