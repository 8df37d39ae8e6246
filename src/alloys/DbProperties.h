#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// The named properties of an alloys database file.
namespace AlloysDBSpace {

enum class EDbType { System = 1, Custom = 2, Other = 3 };

struct TDbProperty {
    std::string name;
    std::string value;
};

struct AlloysDBHeader {
    std::vector<TDbProperty> properties; // in the order of the file
    int32_t alloyCount = 0;
};

// The properties of a file that is made now.
std::vector<TDbProperty> BuildNewHeader(EDbType type);

// "system", "custom" or nothing; read without regard to case.
std::string_view DbTypeName(EDbType type);
EDbType DbTypeFromName(std::string_view name);

// The property "Type".
EDbType GetDbType(const std::vector<TDbProperty>& properties);
void SetDbType(std::vector<TDbProperty>& properties, EDbType type);

} // namespace AlloysDBSpace
