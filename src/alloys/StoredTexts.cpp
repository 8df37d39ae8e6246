#include "alloys/StoredTexts.h"

namespace AlloysDBSpace {

TTableStatements MakeTableStatements(const std::string& table, const std::string& key,
                                     const std::vector<std::string>& columns, size_t textColumns) {
    std::string places;
    std::string changes;
    std::string texts;
    for (size_t i = 0; i < columns.size(); i++) {
        const std::string separator = i == 0 ? "" : ", ";
        places += ", ?";
        changes += separator + columns[i] + " = ?";
        if (i < textColumns)
            texts += separator + columns[i];
    }
    const std::string which = " WHERE " + key + " == ?;";
    return {"INSERT INTO " + table + " VALUES (NULL" + places + ");", "UPDATE " + table + " SET " + changes + which,
            "DELETE FROM " + table + which, texts.empty() ? "" : "SELECT " + texts + " FROM " + table + which};
}

TResult<std::vector<TParameter>> StoreTexts(AlloysDBConnection& file, const std::vector<std::string_view>& texts) {
    // Damaged files refer to texts that are gone: a new text must not take the key of one of them.
    static const std::string insert = "INSERT INTO Strings VALUES (1 + max("
                                      "  ifnull((SELECT max(StringID) FROM Strings), 0),"
                                      "  ifnull((SELECT max(NameStrID) FROM Alloys), 0),"
                                      "  ifnull((SELECT max(DescriptionStrID) FROM Alloys), 0),"
                                      "  ifnull((SELECT max(NameStrID) FROM Standards), 0),"
                                      "  ifnull((SELECT max(DescriptionStrID) FROM Standards), 0),"
                                      "  ifnull((SELECT max(NameStrID) FROM Countries), 0)), ?, 0);";
    std::vector<TParameter> keys;
    for (const std::string_view text : texts) {
        keys.emplace_back();
        if (text.empty())
            continue;
        const auto known = file.ReadKeys("SELECT StringID FROM Strings WHERE String == ?;", {text});
        if (!known)
            return known.Error();
        if (known->empty())
            if (const TStatus stored = file.Run(insert, {text}); !stored)
                return stored.Error();
        keys.back() = known->empty() ? file.LastInsertId() : known->front();
    }
    return keys;
}

// Sets the counter of each text to the number of columns that refer to it, plus `more`.
static TStatus CountUsers(AlloysDBConnection& file, const std::vector<int64_t>& texts, int64_t more) {
    static const std::string count = "UPDATE Strings SET Counter = ?"
                                     " + (SELECT count(*) FROM Alloys WHERE NameStrID == StringID)"
                                     " + (SELECT count(*) FROM Alloys WHERE DescriptionStrID == StringID)"
                                     " + (SELECT count(*) FROM Standards WHERE NameStrID == StringID)"
                                     " + (SELECT count(*) FROM Standards WHERE DescriptionStrID == StringID)"
                                     " + (SELECT count(*) FROM Countries WHERE NameStrID == StringID)"
                                     " WHERE StringID == ?;";
    for (const int64_t text : texts)
        if (TStatus counted = file.Run(count, {more, text}); !counted)
            return counted;
    return {};
}

// Sets the counters of a row's texts and tells which they are.
static TResult<std::vector<int64_t>> CountTextsOfRow(AlloysDBConnection& file, const TTableStatements& table,
                                                     int64_t key, int64_t more) {
    if (table.texts.empty())
        return std::vector<int64_t>();
    TResult<std::vector<int64_t>> texts = file.ReadKeys(table.texts, {key});
    if (!texts)
        return texts;
    const TStatus counted = CountUsers(file, *texts, more);
    return counted ? texts : counted.Error();
}

TStatus WriteRow(AlloysDBConnection& file, const TTableStatements& table, int64_t& key,
                 const std::vector<TParameter>& columns) {
    if (key == 0) {
        const TStatus inserted = file.Run(table.insert, columns);
        if (inserted)
            key = file.LastInsertId();
        return inserted;
    }

    // An update can take at most two users from a text. Counting two extra users keeps the triggers from deleting the
    // text half-way through.
    const auto before = CountTextsOfRow(file, table, key, 2);
    if (!before)
        return before.Error();
    std::vector<TParameter> parameters = columns;
    parameters.push_back(key);
    if (TStatus updated = file.Run(table.update, parameters); !updated)
        return updated;
    if (const auto after = CountTextsOfRow(file, table, key, 0); !after)
        return after.Error();
    return CountUsers(file, *before, 0);
}

TStatus DeleteRow(AlloysDBConnection& file, const TTableStatements& table, int64_t key) {
    const auto texts = CountTextsOfRow(file, table, key, 0);
    return texts ? file.Run(table.remove, {key}) : TStatus(texts.Error());
}

} // namespace AlloysDBSpace
