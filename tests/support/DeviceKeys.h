#pragma once

#include "platform/Database.h"
#include "platform/Text.h"

#include <algorithm>

// The keys of the stand-in's registry are the sections of a file of settings, which programs never list.

// This key and all below it, in the order in which they came.
inline std::vector<std::string> KeysFrom(const std::filesystem::path& registry, std::string_view key) {
    std::vector<std::string> keys;
    const TResult<CDatabase> database = CDatabase::Open(registry, EOpenDatabase::ReadOnly);
    if (!database)
        return keys;
    const std::string start = key.empty() ? "" : ToLower(key) + '\\';
    TResult<CStatement> select = database->Prepare("SELECT Section FROM Entries GROUP BY SectionKey ORDER BY min(Id)");
    for (TResult<bool> row = select->Step(); row && *row; row = select->Step())
        if (ToLower(select->GetText(0) + '\\').starts_with(start))
            keys.push_back(select->GetText(0));
    return keys;
}

// The names of the keys right below it.
inline std::vector<std::string> KeyNames(const std::filesystem::path& registry, std::string_view key) {
    std::vector<std::string> names;
    for (const std::string& path : KeysFrom(registry, key)) {
        const std::string below = path.substr(std::min(path.size(), key.empty() ? 0 : key.size() + 1));
        const std::string name = below.substr(0, below.find('\\'));
        if (!name.empty() && std::ranges::none_of(names, [&](const auto& known) { return EqualNoCase(known, name); }))
            names.push_back(name);
    }
    return names;
}
