#include "platform/Files.h"
#include "platform/Ids.h"
#include "platform/Resources.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <thread>

namespace fs = std::filesystem;

// Closes a descriptor that nobody took over.
class CDescriptor {
  public:
    explicit CDescriptor(int file) : m_file(file) {}
    ~CDescriptor() {
        if (m_file >= 0)
            close(m_file);
    }
    CDescriptor(const CDescriptor&) = delete;
    CDescriptor& operator=(const CDescriptor&) = delete;

    operator int() const { return m_file; }
    int Release() { return std::exchange(m_file, -1); }

  private:
    int m_file;
};

static constexpr off_t LONGEST_FILE = 1 << 30;

TResult<std::string> ReadWholeFile(const fs::path& path) {
    const CDescriptor file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
    struct stat info = {};
    if (file < 0 || fstat(file, &info) != 0)
        return SystemError();
    if (info.st_size > LONGEST_FILE)
        return MakeError(IDS_SYSTEM_FILE_TOO_LARGE);

    // The size is a hint: one byte more shows the end without a second round.
    std::string content(static_cast<size_t>(info.st_size) + 1, '\0');
    size_t length = 0;
    for (;;) {
        const ssize_t count = read(file, content.data() + length, content.size() - length);
        if (count < 0 && errno != EINTR)
            return SystemError();
        if (count == 0)
            break;
        length += count > 0 ? count : 0;
        if (length == content.size())
            content.resize(2 * length);
    }
    content.resize(length);
    return content;
}

// Where a link leads: its target is replaced and locked, not the link.
static fs::path RealPath(const fs::path& path) {
    std::error_code error;
    if (!fs::is_symlink(path, error))
        return path;
    const fs::path real = fs::canonical(path, error);
    return error ? path : real;
}

// The place of a file that the program keeps beside one of the user's, hidden.
static fs::path PathBeside(const fs::path& path, const char* ending) {
    static constexpr size_t LONGEST_NAME = 200; // of the 255 bytes that disks allow: a database engine adds endings too
    std::string name = path.filename().string();
    if (name.size() > LONGEST_NAME)
        name = std::to_string(std::hash<std::string>()(name));
    return path.parent_path() / ("." + name + ending);
}

static bool IsStillAt(const fs::path& path, int file) {
    struct stat named = {};
    struct stat opened = {};
    return lstat(path.c_str(), &named) == 0 && fstat(file, &opened) == 0 && named.st_ino == opened.st_ino &&
           named.st_dev == opened.st_dev;
}

// Makes a file that belongs to the caller until the descriptor is closed; ERROR_IN_USE when it belongs to somebody. One
// that a dead process left behind is removed, under its lock, so that of several callers one alone gets the name.
static TResult<int> CreateOwnFile(const fs::path& path) {
    for (int attempt = 0; attempt < 10000; attempt++) {
        CDescriptor file(open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0666));
        const bool isNew = file >= 0;
        if (!isNew && errno == ENOENT)
            return TError{ERROR_FOLDER_MISSING, FormatSystemError(ERROR_FOLDER_MISSING)};
        if (!isNew && errno != EEXIST)
            return SystemError();

        const CDescriptor old(isNew ? -1 : open(path.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC));
        if (!isNew && old < 0) {
            if (errno == ENOENT)
                continue;
            return SystemError();
        }
        // Disks without locks give other errors: there a single program at work must do.
        const int mine = isNew ? file : old;
        if (flock(mine, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {
            if (flock(mine, LOCK_SH | LOCK_NB) != 0 && errno == EWOULDBLOCK)
                return SystemError(EBUSY);
            std::this_thread::yield(); // somebody only looks, see IsInUse
            continue;
        }
        if (!IsStillAt(path, mine))
            continue;
        if (isNew)
            return file.Release();
        if (unlink(path.c_str()) != 0)
            return SystemError();
    }
    return SystemError(EBUSY);
}

// The rights, and as far as the user may give them, the owner and group of the file to be replaced.
static void TakeOverRights(int file, const fs::path& target) {
    struct stat old = {};
    if (stat(target.c_str(), &old) != 0)
        return;
    mode_t mode = old.st_mode & 07777;
    if (fchown(file, old.st_uid, old.st_gid) != 0 && fchown(file, -1, old.st_gid) != 0)
        mode = (mode & ~070) | (mode & 07) << 3; // another group must not get the rights of the old one
    fchmod(file, mode);
}

static TStatus FinishAs(const fs::path& complete, const fs::path& target, EFlush flush) {
    const CDescriptor file(open(complete.c_str(), O_RDONLY | O_CLOEXEC));
    if (file < 0)
        return SystemError();
    TakeOverRights(file, target);
    if (flush == EFlush::Yes && fsync(file) != 0)
        return SystemError();
    return {};
}

static TStatus PutInPlace(const fs::path& complete, const fs::path& target, EFlush flush) {
    if (rename(complete.c_str(), target.c_str()) != 0)
        return SystemError();
    if (flush == EFlush::No)
        return {};
    // The new content is in place; not every disk can flush a folder.
    const fs::path folder = target.has_parent_path() ? target.parent_path() : ".";
    const CDescriptor opened(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    if (opened >= 0)
        fsync(opened);
    return {};
}

// A file that can only be read stays; so does what is no file.
static TStatus CheckReplaceable(const fs::path& target) {
    struct stat old = {};
    if (stat(target.c_str(), &old) != 0)
        return {};
    if (!S_ISREG(old.st_mode))
        return SystemError(EACCES);
    if (faccessat(AT_FDCWD, target.c_str(), W_OK, AT_EACCESS) != 0)
        return SystemError();
    return {};
}

TStatus CReplacementFile::Create(const fs::path& target) {
    Discard();
    m_target = RealPath(target);
    m_temporary = PathBeside(m_target, ".tmp");
    m_status = CheckReplaceable(m_target);
    if (!m_status)
        return m_status;
    const TResult<int> file = CreateOwnFile(m_temporary);
    if (file)
        m_file = *file;
    else
        m_status = file.Error();
    return m_status;
}

void CReplacementFile::WriteOut(std::string_view bytes) {
    while (m_status && !bytes.empty()) {
        const ssize_t count = write(m_file, bytes.data(), bytes.size());
        if (count < 0 && errno != EINTR)
            m_status = SystemError();
        bytes.remove_prefix(count > 0 ? count : 0);
    }
}

TStatus CReplacementFile::Write(std::string_view bytes) {
    static constexpr size_t BLOCK = 1 << 16;
    if (m_status && !IsOpen())
        return SystemError(EBADF);
    if (m_waiting.size() + bytes.size() < BLOCK) {
        m_waiting += bytes;
        return m_status;
    }
    WriteOut(std::exchange(m_waiting, {}));
    WriteOut(bytes);
    return m_status;
}

TStatus CReplacementFile::Commit(EFlush flush) {
    if (!IsOpen())
        return m_status ? SystemError(EBADF) : m_status;
    WriteOut(m_waiting);
    if (m_status)
        m_status = FinishAs(m_temporary, m_target, flush);
    if (m_status)
        m_status = PutInPlace(m_temporary, m_target, flush);
    if (m_status)
        Close(); // the name may already be that of the next writer's file
    else
        Discard();
    return m_status;
}

void CReplacementFile::Discard() {
    if (!IsOpen())
        return;
    unlink(m_temporary.c_str());
    Close();
}

void CReplacementFile::Close() {
    close(std::exchange(m_file, -1));
    m_waiting.clear();
}

TStatus ReplaceWholeFile(const fs::path& target, std::string_view content, EFlush flush) {
    CReplacementFile file;
    if (const TStatus created = file.Create(target); !created)
        return created;
    (void)file.Write(content);
    return file.Commit(flush);
}

static fs::path LockPath(const fs::path& document) {
    return PathBeside(RealPath(document), ".lock");
}

TResult<CFileLock> CFileLock::Take(const fs::path& document) {
    CFileLock lock;
    lock.m_path = LockPath(document);
    const TResult<int> file = CreateOwnFile(lock.m_path);
    if (!file)
        return file.Error();
    lock.m_file = *file;
    return lock;
}

CFileLock& CFileLock::operator=(CFileLock&& other) noexcept {
    if (this != &other) {
        Release();
        m_file = std::exchange(other.m_file, -1);
        m_path = std::move(other.m_path);
    }
    return *this;
}

void CFileLock::Release() {
    if (!IsHeld())
        return;
    unlink(m_path.c_str());
    close(std::exchange(m_file, -1));
}

fs::path FreePathBeside(const fs::path& path, std::string_view ending) {
    static constexpr size_t LONGEST_NAME = 240; // of the 255 bytes that disks allow
    const std::string name = path.filename().string();
    // So many letters have room in any script.
    const std::string kept = name.size() + ending.size() > LONGEST_NAME ? CutText(name, 50) : name;
    const std::string first = path.parent_path() / (kept + std::string(ending));
    fs::path free = first;
    std::error_code ignored;
    for (int number = 2; fs::exists(fs::symlink_status(free, ignored)); number++)
        free = first + std::to_string(number);
    return free;
}

bool IsInUse(const fs::path& document) {
    const CDescriptor file(open(LockPath(document).c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC));
    return file >= 0 && flock(file, LOCK_SH | LOCK_NB) != 0 && errno == EWOULDBLOCK;
}
