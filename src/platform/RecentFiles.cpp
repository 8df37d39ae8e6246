#include "platform/RecentFiles.h"

#include "platform/Files.h"

static constexpr const char* SECTION = "Recent File List";

static std::string ValueName(size_t index) {
    return "File" + std::to_string(index + 1);
}

CRecentFiles::CRecentFiles(CSettings settings, size_t maximum) : m_settings(std::move(settings)), m_maximum(maximum) {
    for (size_t i = 0; i < m_maximum; ++i)
        if (const std::string path = m_settings.GetText(SECTION, ValueName(i)); !path.empty())
            m_paths.emplace_back(path);
}

void CRecentFiles::Add(const std::filesystem::path& path) {
    std::erase_if(m_paths, [&](const std::filesystem::path& other) { return SamePath(other, path); });
    m_paths.insert(m_paths.begin(), path);
    if (m_paths.size() > m_maximum)
        m_paths.resize(m_maximum);
    Store();
}

void CRecentFiles::Remove(const std::filesystem::path& path) {
    std::erase_if(m_paths, [&](const std::filesystem::path& other) { return SamePath(other, path); });
    Store();
}

void CRecentFiles::Store() {
    const CSettings::CGroup group(m_settings);
    // A list that cannot be stored lasts as long as the program.
    bool stored = m_settings.DeleteSection(SECTION).IsOk();
    for (size_t i = 0; stored && i < m_paths.size(); ++i)
        stored = m_settings.SetText(SECTION, ValueName(i), m_paths[i].string()).IsOk();
}
