#include "alloys/AlloysDBConnection.h"

namespace AlloysDBSpace {

TStatus AlloysDBConnection::Open(const std::filesystem::path& path, EOpenDatabase mode) {
    TResult<CDatabase> database = CDatabase::Open(path, mode);
    if (!database)
        return database.Error();
    m_statements.clear();
    m_database = std::move(*database);
    return {};
}

TStatus AlloysDBConnection::Transact(const std::function<TStatus()>& work,
                                     const std::function<void(bool committed)>& finished) {
    const bool outermost = !m_transaction;
    if (outermost) {
        m_transaction.emplace(m_database);
        if (TStatus begun = m_transaction->Status(); !begun) {
            m_transaction.reset();
            return begun;
        }
    }
    TStatus result = work();
    if (!result && !m_failure)
        m_failure = result.Error();
    if (!outermost)
        return result;

    result = m_failure ? TStatus(*m_failure) : m_transaction->Commit();
    m_failure.reset();
    m_transaction.reset();
    finished(result.IsOk());
    return result;
}

TResult<CStatement*> AlloysDBConnection::Prepare(const std::string& sql, const std::vector<TParameter>& parameters) {
    CStatement& statement = m_statements[sql];
    if (!statement.IsPrepared()) {
        TResult<CStatement> prepared = m_database.Prepare(sql);
        if (!prepared)
            return prepared.Error();
        statement = std::move(*prepared);
    }
    int index = 0;
    for (const TParameter& parameter : parameters) {
        index++;
        if (std::holds_alternative<std::monostate>(parameter))
            statement.BindNull(index);
        else if (const auto* number = std::get_if<int64_t>(&parameter))
            statement.Bind(index, *number);
        else if (const auto* real = std::get_if<double>(&parameter))
            statement.Bind(index, *real);
        else
            statement.Bind(index, std::get<std::string_view>(parameter));
    }
    return &statement;
}

TStatus AlloysDBConnection::Run(const std::string& sql, const std::vector<TParameter>& parameters) {
    const TResult<CStatement*> statement = Prepare(sql, parameters);
    return statement ? (*statement)->Run() : TStatus(statement.Error());
}

TStatus AlloysDBConnection::ForEachRow(const std::string& sql, const std::vector<TParameter>& parameters,
                                       const std::function<void(const CStatement&)>& take) {
    const TResult<CStatement*> statement = Prepare(sql, parameters);
    if (!statement)
        return statement.Error();
    TResult<bool> row = (*statement)->Step();
    for (; row && *row; row = (*statement)->Step())
        take(**statement);
    (*statement)->Reset();
    return row ? TStatus() : TStatus(row.Error());
}

TResult<std::vector<int64_t>> AlloysDBConnection::ReadKeys(const std::string& sql,
                                                           const std::vector<TParameter>& parameters) {
    std::vector<int64_t> keys;
    const TStatus read = ForEachRow(sql, parameters, [&](const CStatement& row) {
        for (int column = 0; column < row.ColumnCount(); column++)
            if (!row.IsNull(column))
                keys.push_back(row.GetInt64(column));
    });
    if (!read)
        return read.Error();
    return keys;
}

} // namespace AlloysDBSpace
