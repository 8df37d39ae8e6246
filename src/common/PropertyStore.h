#pragma once

#include "common/ByteStream.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

// Named values in the one form in which they travel inside binary files: spectra, products, standards, hardware
// profiles. Items keep the order in which their names were first set; unknown ones survive a load and a save.
// Names and text values are UTF-8 here. Stored names are in the user's code page, text values as StoredFromUtf8 gives
// them.
class CPropertyStore {
  public:
    bool IsEmpty() const { return m_items.empty(); }
    void Clear();

    // Values by section and key, found without regard to case. A section may have levels: "UserFields\\Sample".
    void SetString(std::string_view section, std::string_view key, std::string_view text);
    std::string GetString(std::string_view section, std::string_view key, std::string_view otherwise = {}) const;
    void SetInt(std::string_view section, std::string_view key, int32_t value);
    int32_t GetInt(std::string_view section, std::string_view key, int32_t otherwise) const;
    // The bytes as they are stored.
    void SetBinary(std::string_view section, std::string_view key, std::string_view bytes);
    std::optional<std::string> GetBinary(std::string_view section, std::string_view key) const;
    // Only a value of exactly this size is read.
    template<class T>
    std::optional<T> GetRecord(std::string_view section, std::string_view key) const;
    template<class T>
    void SetRecord(std::string_view section, std::string_view key, const T& record);

    bool HasValue(std::string_view section, std::string_view key) const;
    bool DeleteValue(std::string_view section, std::string_view key);
    void DeleteSection(std::string_view section); // with the sections below it

    // Values by their plain name, case kept: the form of the hardware profile. Setting appends.
    void SetBinaryItem(std::string_view name, std::string_view bytes);
    void SetWideTextItem(std::string_view name, std::string_view text); // stored as UTF-16LE
    std::optional<std::string> GetBinaryItem(std::string_view name) const;
    std::optional<std::string> GetWideTextItem(std::string_view name) const;

    // Items of the other store replace those of the same name in place; the rest is appended.
    void Merge(const CPropertyStore& other);

    // The stored form. The readers give the number of bytes consumed, or none when the block is damaged: the store is
    // then empty after Deserialize, unchanged after MergeSerialized.
    size_t SerializedSize() const;
    std::string Serialize() const;
    std::optional<size_t> Deserialize(std::string_view block);
    std::optional<size_t> MergeSerialized(std::string_view block);

    bool operator==(const CPropertyStore& other) const { return m_items == other.m_items; }

  private:
    struct TItem {
        std::string name; // as stored, its NUL included
        std::string value;
        bool operator==(const TItem&) const = default;
    };

    const TItem* Find(const std::string& name) const;
    void Append(TItem item);
    void Set(std::string name, std::string value);
    void FillPlaces();

    std::vector<TItem> m_items;
    std::unordered_map<std::string, size_t> m_places; // where the first item of each name stands
};

// "section\\key", for a section within a section and for plain names; "\\key" without a section.
std::string MakePropertyPath(std::string_view section, std::string_view key);

// A store as a block of a file: a tag with its NUL, the length, the stored form. Reading merges the block into the
// store; a damaged one fails the reader and leaves the store unchanged.
void ExchangePropertyBlock(CByteReader& stream, std::string_view tag, CPropertyStore& store);
void ExchangePropertyBlock(CByteWriter& stream, std::string_view tag, const CPropertyStore& store);

template<class T>
std::optional<T> CPropertyStore::GetRecord(std::string_view section, std::string_view key) const {
    static_assert(std::is_trivially_copyable_v<T>);
    const std::optional<std::string> bytes = GetBinary(section, key);
    if (!bytes || bytes->size() != sizeof(T))
        return std::nullopt;
    T record;
    std::copy(bytes->begin(), bytes->end(), reinterpret_cast<char*>(&record));
    return record;
}

template<class T>
void CPropertyStore::SetRecord(std::string_view section, std::string_view key, const T& record) {
    static_assert(std::is_trivially_copyable_v<T>);
    SetBinary(section, key, {reinterpret_cast<const char*>(&record), sizeof(T)});
}
