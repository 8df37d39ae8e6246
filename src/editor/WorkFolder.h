#pragma once

#include "platform/Files.h"

#include <filesystem>
#include <string>
#include <vector>

namespace Kez {

// The user's database that a working copy belongs to.
struct TCopyOwner {
    std::filesystem::path path; // as it was opened
    std::string digest;         // of its content when the two were last the same; empty: there is no file yet
};

// A working copy with changes that were never saved.
struct TUnsavedCopy {
    std::filesystem::path copy;
    TCopyOwner owner;
};

// The folder of one run of the editor, for its working copies of databases. It goes with the object, unless a copy in
// it still has an owner: the next run finds that one, however this one has ended.
class CWorkFolder {
  public:
    explicit CWorkFolder(const std::filesystem::path& parent);
    ~CWorkFolder();
    CWorkFolder(const CWorkFolder&) = delete;
    CWorkFolder& operator=(const CWorkFolder&) = delete;

    // A name that no file has. Without a folder nothing can be written there, which the writer is told.
    std::filesystem::path MakeTempDbName();

    // Written beside the copy.
    static TStatus SetOwner(const std::filesystem::path& copy, const TCopyOwner& owner);
    static void Remove(const std::filesystem::path& copy);

    // What earlier runs have left. Each is there until it is removed.
    const std::vector<TUnsavedCopy>& UnsavedCopies() const { return m_unsaved; }

  private:
    struct TFolder {
        std::filesystem::path path;
        CFileLock lock; // shows other runs that this one uses it
    };
    void TakeOver(TFolder folder);

    std::vector<TFolder> m_folders; // those of ended runs with unsaved copies, then the own one
    std::vector<TUnsavedCopy> m_unsaved;
    int m_names = 0;
};

} // namespace Kez
