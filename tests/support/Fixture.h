#pragma once

#include <cstdio>
#include <filesystem>
#include <string>
#include <string_view>

#include <unistd.h>

// A folder that goes away with this process, even with one that crashes or is killed: a shell waits for its end.
inline std::filesystem::path MakeFolderOfProcess(const std::filesystem::path& place) {
    const std::string folder = mkdtemp((place / "wyv-test-XXXXXX").string().data());
    [[maybe_unused]] const FILE* shell = popen(("trap '' HUP INT TERM; cat; rm -rf '" + folder + "'").c_str(), "we");
    return folder;
}

// A folder that goes away with its test.
class CTemporaryFolder {
  public:
    CTemporaryFolder() {
        static const std::filesystem::path place = MakeFolderOfProcess(std::filesystem::temp_directory_path());
        std::string name = place / "wyv-test-XXXXXX";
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
