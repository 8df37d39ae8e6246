#include "platform/Resources.h"

static std::string DataKey(std::string_view kind, std::string_view name) {
    return ToLower(kind) + '\n' + ToLower(name);
}

void CResourceLibrary::AddTexts(std::span<const TTextResource> texts) {
    m_texts.reserve(m_texts.size() + texts.size());
    for (const TTextResource& row : texts)
        m_duplicates |= !m_texts.emplace(row.id, row.text).second;
}

void CResourceLibrary::AddData(std::span<const TDataResource> data) {
    for (const TDataResource& row : data)
        m_duplicates |= !m_data.emplace(DataKey(row.kind, row.name), row.data).second;
}

std::string_view CResourceLibrary::Text(int id) const {
    const auto found = m_texts.find(id);
    return found != m_texts.end() ? found->second : std::string_view();
}

std::string_view CResourceLibrary::Data(std::string_view kind, std::string_view name) const {
    const auto found = m_data.find(DataKey(kind, name));
    return found != m_data.end() ? found->second : std::string_view();
}

static const CResourceLibrary*& Current() {
    static const CResourceLibrary usual = [] {
        CResourceLibrary library;
        library.AddTexts(PlatformTexts);
        return library;
    }();
    static const CResourceLibrary* current = &usual;
    return current;
}

void SetCurrentResources(const CResourceLibrary& library) {
    Current() = &library;
}

const CResourceLibrary& CurrentResources() {
    return *Current();
}

std::string LoadText(int id) {
    return std::string(CurrentResources().Text(id));
}
