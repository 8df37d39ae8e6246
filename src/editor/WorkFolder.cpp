#include "editor/WorkFolder.h"

#include "common/Paths.h"

#include <unistd.h>

namespace Kez {

namespace fs = std::filesystem;

static void RemoveLeftovers(const fs::path& parent) {
    for (const fs::path& folder : ListFolders(parent))
        if (const TResult<CFileLock> lock = CFileLock::Take(folder))
            (void)RemoveTree(folder);
}

CWorkFolder::CWorkFolder(const fs::path& parent) {
    (void)CreateDirectoryPath(parent);
    RemoveLeftovers(parent);
    for (int number = getpid(); !m_lock.IsHeld(); number++) {
        m_path = parent / std::to_string(number);
        TResult<CFileLock> lock = CFileLock::Take(m_path);
        if (lock)
            m_lock = std::move(*lock);
        else if (lock.Error().code != ERROR_IN_USE)
            return;
    }
    (void)CreateDirectoryPath(m_path);
}

CWorkFolder::~CWorkFolder() {
    if (m_lock.IsHeld())
        (void)RemoveTree(m_path);
}

fs::path CWorkFolder::MakeTempDbName() {
    return m_path / ("db" + std::to_string(++m_names));
}

} // namespace Kez
