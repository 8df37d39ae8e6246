#pragma once

#include "platform/Files.h"

#include <filesystem>

namespace Kez {

// The folder of one run of the editor, for its working copies of databases. It goes with the object; what runs left
// behind that did not end in order goes with the next one.
class CWorkFolder {
  public:
    explicit CWorkFolder(const std::filesystem::path& parent);
    ~CWorkFolder();
    CWorkFolder(const CWorkFolder&) = delete;
    CWorkFolder& operator=(const CWorkFolder&) = delete;

    // A name that no file has. Without a folder nothing can be written there, which the writer is told.
    std::filesystem::path MakeTempDbName();

  private:
    std::filesystem::path m_path;
    CFileLock m_lock; // shows other runs that this one lives
    int m_names = 0;
};

} // namespace Kez
