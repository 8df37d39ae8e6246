#pragma once

#include "platform/Result.h"

#include <filesystem>
#include <vector>

// A reference database as files: its own, and those that record its corrections in the folder of edits, which have its
// name and other extensions. The database must be closed.
//
// No operation replaces a database, in whatever letter case its name is written. After a failure all files are as they
// were.
class CDatabaseFiles {
  public:
    explicit CDatabaseFiles(std::filesystem::path editsFolder) : m_editsFolder(std::move(editsFolder)) {}

    TStatus Copy(const std::filesystem::path& database, const std::filesystem::path& copy) const;
    // A file of edits that cannot be moved or deleted stays behind, and is no failure.
    TStatus Move(const std::filesystem::path& database, const std::filesystem::path& target) const;
    TStatus Delete(const std::filesystem::path& database) const;

  private:
    std::vector<std::filesystem::path> ListEdits(const std::filesystem::path& database) const;
    std::filesystem::path EditsOf(const std::filesystem::path& database, const std::filesystem::path& likeThese) const;

    std::filesystem::path m_editsFolder;
};
