#include "alloys/DbProperties.h"

#include "platform/Text.h"

#include <algorithm>
#include <ctime>

namespace AlloysDBSpace {

static std::string LocalTime() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    return SafeFormat("%04d-%02d-%02d %02d:%02d", local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, local.tm_hour,
                      local.tm_min);
}

std::vector<TDbProperty> BuildNewHeader(EDbType type) {
    return {{"Signature", "Sprax Alloys Database"},
            {"Version", "1.0.4"},
            {"Type", std::string(DbTypeName(type))},
            {"Created", LocalTime()}};
}

std::string_view DbTypeName(EDbType type) {
    return type == EDbType::System ? "system" : type == EDbType::Custom ? "custom" : "";
}

EDbType DbTypeFromName(std::string_view name) {
    for (const EDbType type : {EDbType::System, EDbType::Custom})
        if (EqualNoCase(name, DbTypeName(type)))
            return type;
    return EDbType::Other;
}

static auto FindType(auto& properties) {
    return std::find_if(properties.begin(), properties.end(),
                        [](const TDbProperty& property) { return EqualNoCase(property.name, "Type"); });
}

EDbType GetDbType(const std::vector<TDbProperty>& properties) {
    const auto type = FindType(properties);
    return type == properties.end() ? EDbType::Other : DbTypeFromName(type->value);
}

void SetDbType(std::vector<TDbProperty>& properties, EDbType type) {
    const auto found = FindType(properties);
    if (found == properties.end())
        properties.push_back({"Type", std::string(DbTypeName(type))});
    else
        found->value = DbTypeName(type);
}

} // namespace AlloysDBSpace
