#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include <unistd.h>

// A folder that goes away with its test.
class CTemporaryFolder {
  public:
    CTemporaryFolder() {
        std::string name = std::filesystem::temp_directory_path() / "wyv-test-XXXXXX";
        m_path = mkdtemp(name.data());
    }
    ~CTemporaryFolder() {
        std::error_code ignored;
        std::filesystem::remove_all(m_path, ignored);
    }
    CTemporaryFolder(const CTemporaryFolder&) = delete;
    CTemporaryFolder& operator=(const CTemporaryFolder&) = delete;

    const std::filesystem::path& Path() const { return m_path; }
    std::filesystem::path operator/(std::string_view name) const { return m_path / name; }

  private:
    std::filesystem::path m_path;
};
