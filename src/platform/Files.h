#pragma once

#include "platform/Result.h"

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

// The text of an EErrorCode or of a mapped errno, in one line: "System error #%d." when there is none.
std::string FormatSystemError(int32_t code);

// The present errno as an error with its text.
TError SystemError();
TError SystemError(int errorNumber);
// For bytes that are not what their format says.
inline TError DamagedError() {
    return {ERROR_DAMAGED, FormatSystemError(ERROR_DAMAGED)};
}

// Up to 1 GB: no file of the system comes near that, and a wrong one must not use up the memory.
TResult<std::string> ReadWholeFile(const std::filesystem::path& path);

// Whether to wait until the new file is on the disk, which may take a tenth of a second. Without that a power cut can
// destroy it: only for copies that nobody will miss then.
enum class EFlush { Yes, No };

// Replaces the target by the whole content in one step: written beside it, flushed, renamed. On failure the old file
// is as it was and nothing is left behind.
TStatus ReplaceWholeFile(const std::filesystem::path& target, std::string_view content, EFlush flush = EFlush::Yes);

// The same for content that comes in pieces. Without Commit the target stays untouched and the new file goes away. A
// target has one writer at a time: a second one gets ERROR_IN_USE.
class CReplacementFile {
  public:
    CReplacementFile() = default;
    ~CReplacementFile() { Discard(); }
    CReplacementFile(const CReplacementFile&) = delete;
    CReplacementFile& operator=(const CReplacementFile&) = delete;

    TStatus Create(const std::filesystem::path& target);
    // After a failure Commit fails too, so that callers need look at that one alone.
    TStatus Write(std::string_view bytes);
    // Flushes, gives the new file the old one's access rights and puts it in its place.
    TStatus Commit(EFlush flush = EFlush::Yes);
    void Discard();
    bool IsOpen() const { return m_file >= 0; }

    // Where the new content lies until Commit, for writers that need a path (a database engine, a picture format).
    const std::filesystem::path& TemporaryPath() const { return m_temporary; }

  private:
    void WriteOut(std::string_view bytes);
    void Close();

    std::filesystem::path m_target;
    std::filesystem::path m_temporary;
    std::string m_waiting; // written, not yet handed to the system
    TStatus m_status;
    int m_file = -1;
};

// A document or database that this program holds open: an advisory lock on a lock file beside it. Both programs of
// the system know "in use" by this rule alone. The lock ends with the object or the process.
class CFileLock {
  public:
    CFileLock() = default;
    CFileLock(CFileLock&& other) noexcept : m_file(std::exchange(other.m_file, -1)), m_path(std::move(other.m_path)) {}
    CFileLock& operator=(CFileLock&& other) noexcept;
    ~CFileLock() { Release(); }

    // ERROR_IN_USE at once when somebody else, or another object of this process, holds it. Any other error means that
    // the folder takes no lock file, like one that can only be read.
    static TResult<CFileLock> Take(const std::filesystem::path& document);
    void Release();
    bool IsHeld() const { return m_file >= 0; }

  private:
    int m_file = -1;
    std::filesystem::path m_path;
};

bool IsInUse(const std::filesystem::path& document);

// Stored paths may hold "\" or "/" and any letter case. StoredPath writes the stored form: "\".
std::filesystem::path PathFromStored(std::string_view stored);
std::string StoredPath(const std::filesystem::path& path);

// Whether both name the same file or folder. Where one of them does not exist, names are compared, without regard to
// case, separators and "." segments.
bool SamePath(const std::filesystem::path& a, const std::filesystem::path& b);

// The existing path that differs from the given one in letter case only; the given one when there is none.
std::filesystem::path FindPathNoCase(const std::filesystem::path& path);

// "*" and "?" as in file masks, without regard to case; "*.*" matches every name.
bool MatchesMask(std::string_view name, std::string_view mask);

// A free name for something that must not be lost: the path with the ending behind it, else with ".refused2" and so on.
// A name that would be too long for a file is cut first.
std::filesystem::path FreePathBeside(const std::filesystem::path& path, std::string_view ending);

// The data folders. DataRoot: the environment variable WYV_DATA_ROOT, else the folder for all users when it exists and
// can be written, else the user's own. InstalledData: the folder "data" that came with the program.
std::filesystem::path DataRoot();
std::filesystem::path InstalledData();
std::filesystem::path ProgramFolder();

// Copies a file that the program needs from InstalledData to the same place under DataRoot when it is missing there.
TStatus ProvideInstalledFile(const std::filesystem::path& relative);
