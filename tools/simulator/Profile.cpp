#include "Profile.h"

#include <cstdint>

namespace simulator {

constexpr std::string_view SIGNATURE("Sprax Profile3", 15); // its NUL included

void CProfile::Set(const std::string& name, const char* text) {
    std::string& bytes = m_items[name];
    bytes.clear();
    do
        bytes.append({*text, '\0'});
    while (*text++);
}

static void AppendInt(std::string& bytes, size_t value) {
    const auto number = static_cast<int32_t>(value);
    bytes.append(reinterpret_cast<const char*>(&number), sizeof(number));
}

std::string CProfile::Pack() const {
    std::string bytes(SIGNATURE);
    AppendInt(bytes, m_items.size());
    for (const auto& [name, value] : m_items) {
        AppendInt(bytes, name.size() + 1);
        AppendInt(bytes, value.size());
        bytes.append(name.c_str(), name.size() + 1).append(value);
    }
    return bytes;
}

bool CProfile::Unpack(std::string_view bytes) {
    if (!bytes.starts_with(SIGNATURE))
        return false;
    bytes.remove_prefix(SIGNATURE.size());
    const auto take = [&](size_t size) {
        const std::string_view part = bytes.substr(0, size);
        bytes.remove_prefix(part.size());
        return part;
    };
    const auto takeInt = [&] {
        uint32_t value = 0;
        take(sizeof(value)).copy(reinterpret_cast<char*>(&value), sizeof(value));
        return value;
    };
    std::map<std::string, std::string> items;
    for (uint32_t left = takeInt(); left > 0; --left) {
        const uint32_t nameSize = takeInt();
        const uint32_t valueSize = takeInt();
        if (nameSize == 0 || uint64_t{nameSize} + valueSize > bytes.size())
            return false;
        const std::string_view name = take(nameSize);
        items[std::string(name.substr(0, nameSize - 1))] = take(valueSize);
    }
    m_items = std::move(items);
    return true;
}

} // namespace simulator
