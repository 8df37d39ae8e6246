#include "alloys/DbProperties.h"

#include "common/LocalTime.h"
#include "platform/Text.h"

#include <algorithm>

namespace AlloysDBSpace {

std::vector<TDbProperty> BuildNewHeader(EDbType type) {
    return {{"Signature", "Sprax Alloys Database"},
            {"Version", "1.0.4"},
            {"Type", std::string(DbTypeName(type))},
            {"Created", LocalTimeText()}};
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
