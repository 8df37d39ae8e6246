#include "editor/WorkFolder.h"

#include "alloys/AlloysDB.h"
#include "common/Paths.h"
#include "common/Sha256.h"

#include <optional>

#include <unistd.h>

namespace Kez {

namespace fs = std::filesystem;

// The name of the file beside a copy that says whose it is: the digest, and in the last line the path. Any byte of a
// digest may be a line end.
static constexpr const char* OWNER_EXTENSION = ".owner";

static fs::path OwnerFile(const fs::path& copy) {
    return copy.string() + OWNER_EXTENSION;
}

static std::vector<fs::path> ListOwners(const fs::path& folder) {
    return ListFiles(folder, std::string("*") + OWNER_EXTENSION);
}

static std::optional<TCopyOwner> ReadOwner(const fs::path& copy) {
    const TResult<std::string> text = ReadWholeFile(OwnerFile(copy));
    const size_t lineEnd = text ? text->rfind('\n') : std::string::npos;
    if (lineEnd == std::string::npos)
        return {};
    return TCopyOwner{text->substr(lineEnd + 1), text->substr(0, lineEnd)};
}

static bool HasUnsavedChanges(const fs::path& copy, const TCopyOwner& owner) {
    // Opening it undoes a change that was being written when the editor ended.
    if (const TStatus opened = AlloysDBSpace::AlloysDB().OpenQuickInfo(copy);
        !opened && opened.Error().code == ERROR_DAMAGED)
        return false;
    // One that another process keeps locked, or that cannot be read just now, is no less worth.
    const TResult<std::string> content = ReadWholeFile(copy);
    return content ? Sha256(*content) != owner.digest : content.Error().code != ERROR_FILE_MISSING;
}

CWorkFolder::CWorkFolder(const fs::path& parent) {
    (void)CreateDirectoryPath(parent);
    for (const fs::path& folder : ListFolders(parent))
        if (TResult<CFileLock> lock = CFileLock::Take(folder))
            TakeOver({folder, std::move(*lock)});
    for (int number = getpid();; number++) {
        TFolder own = {parent / std::to_string(number)};
        TResult<CFileLock> lock = CFileLock::Take(own.path);
        if (!lock && lock.Error().code == ERROR_IN_USE)
            continue;
        if (lock)
            own.lock = std::move(*lock);
        (void)CreateDirectoryPath(own.path);
        m_folders.push_back(std::move(own));
        return;
    }
}

CWorkFolder::~CWorkFolder() {
    for (const TFolder& folder : m_folders)
        if (folder.lock.IsHeld() && ListOwners(folder.path).empty())
            (void)RemoveTree(folder.path);
}

void CWorkFolder::TakeOver(TFolder folder) {
    for (const fs::path& ownerFile : ListOwners(folder.path)) {
        const fs::path copy = fs::path(ownerFile).replace_extension();
        const std::optional<TCopyOwner> owner = ReadOwner(copy);
        if (owner && HasUnsavedChanges(copy, *owner))
            m_unsaved.push_back({copy, *owner});
        else
            Remove(copy);
    }
    if (ListOwners(folder.path).empty())
        (void)RemoveTree(folder.path);
    else
        m_folders.push_back(std::move(folder));
}

fs::path CWorkFolder::MakeTempDbName() {
    return m_folders.back().path / ("db" + std::to_string(++m_names));
}

TStatus CWorkFolder::SetOwner(const fs::path& copy, const TCopyOwner& owner) {
    return ReplaceWholeFile(OwnerFile(copy), owner.digest + "\n" + owner.path.string());
}

void CWorkFolder::Remove(const fs::path& copy) {
    (void)RemoveFile(copy);
    (void)RemoveFile(OwnerFile(copy));
}

} // namespace Kez
