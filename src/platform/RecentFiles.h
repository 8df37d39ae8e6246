#pragma once

#include "platform/Settings.h"

#include <filesystem>
#include <vector>

// The files opened last, the newest first. They live in the settings, section "Recent File List".
class CRecentFiles {
  public:
    CRecentFiles(CSettings settings, size_t maximum);

    const std::vector<std::filesystem::path>& Paths() const { return m_paths; }
    void Add(const std::filesystem::path& path); // to the front, once
    void Remove(const std::filesystem::path& path);

  private:
    void Store();

    CSettings m_settings;
    size_t m_maximum;
    std::vector<std::filesystem::path> m_paths;
};
