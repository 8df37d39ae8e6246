#pragma once

#include "platform/Database.h"

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>
#include <vector>

namespace AlloysDBSpace {

// A parameter of a statement; nothing stands for NULL.
using TParameter = std::variant<std::monostate, int64_t, double, std::string_view>;

// The open file of an alloys database: transactions inside each other, and statements that are prepared once.
class AlloysDBConnection {
  public:
    TStatus Open(const std::filesystem::path& path, EOpenDatabase mode);

    // Runs the work as one transaction, together with the transactions inside it: a failure anywhere takes all of it
    // back and is the result. `finished` hears how the outermost one ended.
    TStatus Transact(const std::function<TStatus()>& work, const std::function<void(bool committed)>& finished);
    bool InTransaction() const { return m_transaction.has_value(); }

    TStatus Execute(const std::string& sql) { return m_database.Execute(sql); }
    TStatus Run(const std::string& sql, const std::vector<TParameter>& parameters);
    TStatus ForEachRow(const std::string& sql, const std::vector<TParameter>& parameters,
                       const std::function<void(const CStatement&)>& take);
    // The whole numbers of all columns and rows, without NULL.
    TResult<std::vector<int64_t>> ReadKeys(const std::string& sql, const std::vector<TParameter>& parameters = {});
    int64_t LastInsertId() const { return m_database.LastInsertId(); }

  private:
    TResult<CStatement*> Prepare(const std::string& sql, const std::vector<TParameter>& parameters);

    CDatabase m_database;
    std::unordered_map<std::string, CStatement> m_statements;
    std::optional<CTransaction> m_transaction;
    std::optional<TError> m_failure; // the first one inside the open transaction
};

} // namespace AlloysDBSpace
