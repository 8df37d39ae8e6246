#include "products/DatabaseFiles.h"

#include "common/Paths.h"
#include "platform/Text.h"

#include <cerrno>

namespace fs = std::filesystem;

std::vector<fs::path> CDatabaseFiles::ListEdits(const fs::path& database) const {
    std::vector<fs::path> files = ListFiles(m_editsFolder);
    std::erase_if(files,
                  [&](const fs::path& file) { return !EqualNoCase(file.stem().c_str(), database.stem().c_str()); });
    return files;
}

fs::path CDatabaseFiles::EditsOf(const fs::path& database, const fs::path& likeThese) const {
    return m_editsFolder / (database.stem().string() + likeThese.extension().string());
}

static TStatus CopyFile(const fs::path& file, const fs::path& copy) {
    const TResult<std::string> content = ReadWholeFile(file);
    return content ? ReplaceWholeFile(copy, *content) : content.Error();
}

TStatus CDatabaseFiles::Copy(const fs::path& database, const fs::path& copy) const {
    if (FileExists(FindPathNoCase(copy)))
        return SystemError(EEXIST);
    if (const TStatus copied = CopyFile(database, copy); !copied)
        return copied;
    for (const fs::path& edits : ListEdits(database))
        if (const TStatus copied = CopyFile(edits, EditsOf(copy, edits)); !copied) {
            (void)Delete(copy); // the first failure is the one to report
            return copied;
        }
    return {};
}

TStatus CDatabaseFiles::Move(const fs::path& database, const fs::path& target) const {
    std::error_code error;
    if (const fs::path taken = FindPathNoCase(target); FileExists(taken) && !fs::equivalent(taken, database, error))
        return SystemError(EEXIST);
    fs::rename(database, target, error);
    if (error)
        return SystemError(error.value());
    for (const fs::path& edits : ListEdits(database))
        fs::rename(edits, EditsOf(target, edits), error); // onto itself this does nothing
    return {};
}

TStatus CDatabaseFiles::Delete(const fs::path& database) const {
    if (const TStatus removed = RemoveFile(database); !removed)
        return removed;
    for (const fs::path& edits : ListEdits(database))
        (void)RemoveFile(edits);
    return {};
}
