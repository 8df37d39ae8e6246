#pragma once

#include "alloys/AlloysDBConnection.h"

#include <string>

// Rows of an alloys database and the texts that they share. The schema's triggers count a text's users, but not when
// a column changes from or to NULL, and they delete a text for a moment unused when two columns of one row swap.
// So the counters are set to the true number of users around every change: no text in use is ever deleted, also in
// files that other programs have left with wrong counters.
namespace AlloysDBSpace {

// How the rows of a table are written. Columns that refer to texts come first.
struct TTableStatements {
    std::string insert;
    std::string update;
    std::string remove;
    std::string texts;
};

TTableStatements MakeTableStatements(const std::string& table, const std::string& key,
                                     const std::vector<std::string>& columns, size_t textColumns);

// The keys of texts, which are stored when they are new; nothing for an empty one.
TResult<std::vector<TParameter>> StoreTexts(AlloysDBConnection& file, const std::vector<std::string_view>& texts);

// A new row when the key is 0, which then becomes its key.
TStatus WriteRow(AlloysDBConnection& file, const TTableStatements& table, int64_t& key,
                 const std::vector<TParameter>& columns);
TStatus DeleteRow(AlloysDBConnection& file, const TTableStatements& table, int64_t key);

} // namespace AlloysDBSpace
