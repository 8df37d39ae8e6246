#include "common/PropertyStore.h"

#include "platform/Text.h"

static std::string StoredName(std::string_view section, std::string_view key) {
    return AnsiFromUtf8(ToLower("\\" + MakePropertyPath(section, key))) + '\0';
}

static std::string PlainName(std::string_view name) {
    return AnsiFromUtf8(name) + '\0';
}

std::string MakePropertyPath(std::string_view section, std::string_view key) {
    return std::string(section) + '\\' + std::string(key);
}

void CPropertyStore::Clear() {
    m_items.clear();
    m_places.clear();
}

const CPropertyStore::TItem* CPropertyStore::Find(const std::string& name) const {
    const auto place = m_places.find(name);
    return place == m_places.end() ? nullptr : &m_items[place->second];
}

void CPropertyStore::Append(TItem item) {
    m_places.try_emplace(item.name, m_items.size());
    m_items.push_back(std::move(item));
}

void CPropertyStore::FillPlaces() {
    m_places.clear();
    for (size_t i = 0; i < m_items.size(); i++)
        m_places.try_emplace(m_items[i].name, i);
}

void CPropertyStore::Set(std::string name, std::string value) {
    if (const TItem* item = Find(name))
        m_items[item - m_items.data()].value = std::move(value);
    else
        Append({std::move(name), std::move(value)});
}

void CPropertyStore::SetString(std::string_view section, std::string_view key, std::string_view text) {
    Set(StoredName(section, key), StoredFromUtf8(UpToNul(text)) + '\0');
}

std::string CPropertyStore::GetString(std::string_view section, std::string_view key,
                                      std::string_view otherwise) const {
    const TItem* item = Find(StoredName(section, key));
    return item ? Utf8FromStored(UpToNul(item->value)) : std::string(otherwise);
}

void CPropertyStore::SetInt(std::string_view section, std::string_view key, int32_t value) {
    SetString(section, key, std::to_string(value));
}

int32_t CPropertyStore::GetInt(std::string_view section, std::string_view key, int32_t otherwise) const {
    const TItem* item = Find(StoredName(section, key));
    return item ? ParseInt(UpToNul(item->value)).value_or(otherwise) : otherwise;
}

void CPropertyStore::SetBinary(std::string_view section, std::string_view key, std::string_view bytes) {
    Set(StoredName(section, key), std::string(bytes));
}

std::optional<std::string> CPropertyStore::GetBinary(std::string_view section, std::string_view key) const {
    const TItem* item = Find(StoredName(section, key));
    return item ? std::optional(item->value) : std::nullopt;
}

bool CPropertyStore::HasValue(std::string_view section, std::string_view key) const {
    return Find(StoredName(section, key)) != nullptr;
}

bool CPropertyStore::DeleteValue(std::string_view section, std::string_view key) {
    const TItem* item = Find(StoredName(section, key));
    if (!item)
        return false;
    m_items.erase(m_items.begin() + (item - m_items.data()));
    FillPlaces();
    return true;
}

void CPropertyStore::DeleteSection(std::string_view section) {
    std::string prefix = StoredName(section, "");
    prefix.pop_back();
    if (std::erase_if(m_items, [&](const TItem& item) { return item.name.starts_with(prefix); }) != 0)
        FillPlaces();
}

void CPropertyStore::SetBinaryItem(std::string_view name, std::string_view bytes) {
    Append({PlainName(name), std::string(bytes)});
}

void CPropertyStore::SetWideTextItem(std::string_view name, std::string_view text) {
    SetBinaryItem(name, Utf16LeBytes(text) + std::string(2, '\0'));
}

std::optional<std::string> CPropertyStore::GetBinaryItem(std::string_view name) const {
    const TItem* item = Find(PlainName(name));
    return item ? std::optional(item->value) : std::nullopt;
}

std::optional<std::string> CPropertyStore::GetWideTextItem(std::string_view name) const {
    const TItem* item = Find(PlainName(name));
    return item ? std::optional(std::string(UpToNul(Utf8FromUtf16LeBytes(item->value)))) : std::nullopt;
}

void CPropertyStore::Merge(const CPropertyStore& other) {
    if (IsEmpty()) {
        *this = other;
        return;
    }
    for (const TItem& item : other.m_items)
        Set(item.name, item.value);
}

size_t CPropertyStore::SerializedSize() const {
    size_t size = 4;
    for (const TItem& item : m_items)
        size += 8 + item.name.size() + item.value.size();
    return size;
}

std::string CPropertyStore::Serialize() const {
    CByteWriter stream;
    stream.Value(static_cast<uint32_t>(m_items.size()));
    for (const TItem& item : m_items) {
        stream.Value(static_cast<uint32_t>(item.name.size()));
        stream.Value(static_cast<uint32_t>(item.value.size()));
        stream.Bytes(item.name);
        stream.Bytes(item.value);
    }
    return stream.Written();
}

std::optional<size_t> CPropertyStore::Deserialize(std::string_view block) {
    Clear();
    CByteReader stream(block);
    const auto count = stream.Read<uint32_t>();
    for (uint32_t i = 0; i < count && stream.IsGood(); i++) {
        const auto nameSize = stream.Read<uint32_t>();
        const auto valueSize = stream.Read<uint32_t>();
        const std::string_view name = stream.Bytes(nameSize);
        Append({std::string(name), std::string(stream.Bytes(valueSize))});
    }
    if (stream.IsGood())
        return stream.Position();
    Clear();
    return std::nullopt;
}

std::optional<size_t> CPropertyStore::MergeSerialized(std::string_view block) {
    CPropertyStore stored;
    const std::optional<size_t> consumed = stored.Deserialize(block);
    if (consumed)
        Merge(stored);
    return consumed;
}

void ExchangePropertyBlock(CByteReader& stream, std::string_view tag, CPropertyStore& store) {
    stream.Tag(std::string(tag) + '\0');
    const auto size = stream.Read<uint32_t>();
    const std::string_view block = stream.Bytes(size);
    if (!store.MergeSerialized(block))
        stream.Fail();
}

void ExchangePropertyBlock(CByteWriter& stream, std::string_view tag, const CPropertyStore& store) {
    const std::string block = store.Serialize();
    stream.Tag(std::string(tag) + '\0');
    stream.Value(static_cast<uint32_t>(block.size()));
    stream.Bytes(block);
}
