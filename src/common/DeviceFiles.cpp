#include "common/DeviceFiles.h"

#include "common/RapiLibrary.h"
#include "platform/Files.h"
#include "platform/Text.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>

#include <poll.h>

namespace fs = std::filesystem;

static constexpr uint32_t ATTRIBUTE_FOLDER = 0x10;
static constexpr uint32_t ATTRIBUTE_NORMAL = 0x80;

static int32_t HresultOf(int32_t code) {
    return static_cast<int32_t>(0x80070000u | (code & 0xFFFF));
}

static int32_t WaitForResult(const TRapiInit& init, std::chrono::milliseconds longest) {
    pollfd event = {init.event, POLLIN, 0};
    int ready;
    do
        ready = poll(&event, 1, static_cast<int>(longest.count()));
    while (ready < 0 && errno == EINTR);
    if (ready < 0)
        return HresultOf(SystemError().code);
    return ready == 0 ? HresultOf(SystemError(ETIMEDOUT).code) : init.result;
}

static int32_t Initialize(const TRapiCalls& calls, std::chrono::milliseconds longest) {
    TRapiInit init;
    const int32_t started = calls.CeRapiInitEx(&init);
    if (started < 0)
        return started;
    const int32_t result = WaitForResult(init, longest);
    if (result < 0)
        calls.CeRapiUninit(); // before `init` goes, into which the library writes
    return result;
}

TResult<CRapiConnection> CRapiConnection::Connect(std::chrono::milliseconds longest) {
    const std::shared_ptr<const TRapiCalls> library = LoadRapiLibrary();
    const int32_t result = library ? Initialize(*library, longest) : HresultOf(ERROR_FILE_MISSING);
    if (result < 0)
        return TError{result, "There is no connection to the handheld analyser."};
    const auto disconnect = [library](const TRapiCalls* calls) { calls->CeRapiUninit(); };
    return CRapiConnection(std::shared_ptr<const TRapiCalls>(library.get(), disconnect));
}

CRapiKey CRapiConnection::CurrentUser() const {
    const auto root = reinterpret_cast<TRapiHandle>(uintptr_t{0x80000001});
    return {m_calls, std::shared_ptr<void>(root, [](TRapiHandle) {})};
}

// To be asked right after the call that failed. A call that did only a part of its work may leave no code.
static TError LastError(const TRapiCalls& calls) {
    static constexpr int32_t DEVICE_FAILS = 31;
    const auto code = static_cast<int32_t>(calls.CeGetLastError());
    return code == 0 ? TError{DEVICE_FAILS, FormatSystemError(DEVICE_FAILS)} : TError{code, FormatSystemError(code)};
}

static TStatus StatusOf(const TRapiCalls& calls, bool succeeded) {
    return succeeded ? TStatus() : LastError(calls);
}

std::string CRapiConnection::GetSpecialFolderPath(EFolder folder, std::string_view otherwise) const {
    char16_t path[260] = {};
    if (m_calls->CeGetSpecialFolderPath(folder, std::size(path) - 1, path) == 0)
        return std::string(otherwise);
    return Utf8FromUtf16(path);
}

std::string JoinDevicePath(std::string_view parent, std::string_view name) {
    return std::string(parent) + (parent.ends_with('\\') ? "" : "\\") + std::string(name);
}

bool IsMissingOnDevice(const TError& error) {
    return error.code == ERROR_FILE_MISSING || error.code == ERROR_FOLDER_MISSING;
}

static TResult<std::vector<std::string>> Find(const TRapiCalls& calls, const std::string& pattern, bool folders) {
    std::vector<std::string> result;
    TRapiFindData found;
    const TRapiHandle search = calls.CeFindFirstFile(Utf16FromUtf8(pattern).c_str(), &found);
    const std::string folder = pattern.substr(0, pattern.rfind('\\') + 1);
    size_t count = 0;
    for (bool more = search != RAPI_NO_HANDLE; more && ++count < RAPI_MOST_NAMES;
         more = calls.CeFindNextFile(search, &found)) {
        const std::u16string_view name(found.name, std::ranges::find(found.name, u'\0') - found.name);
        const bool isFolder = found.attributes & ATTRIBUTE_FOLDER;
        if (isFolder == folders && name != u"." && name != u"..")
            result.push_back(folder + Utf8FromUtf16(name));
    }
    const TError end = count < RAPI_MOST_NAMES ? LastError(calls) : SystemError(EIO);
    if (search != RAPI_NO_HANDLE)
        calls.CeFindClose(search);
    if (end.code != RAPI_NO_MORE_FILES && !IsMissingOnDevice(end))
        return end;
    return result;
}

TResult<std::vector<std::string>> CRapiConnection::FindFiles(std::string_view folder, std::string_view mask) const {
    return Find(*m_calls, JoinDevicePath(folder, mask), false);
}

TResult<std::vector<std::string>> CRapiConnection::FindFolders(std::string_view folder) const {
    return Find(*m_calls, JoinDevicePath(folder, "*.*"), true);
}

TResult<std::optional<std::string>> CRapiConnection::ResolveWildcardPath(const std::string& path) const {
    if (path.find_first_of("*?") == std::string::npos)
        return std::optional(path);
    const TResult<std::vector<std::string>> files = Find(*m_calls, path, false);
    if (!files)
        return files.Error();
    return files->empty() ? std::nullopt : std::optional(files->front());
}

TStatus CRapiConnection::CreateDirectory(std::string_view path) const {
    return StatusOf(*m_calls, m_calls->CeCreateDirectory(Utf16FromUtf8(path).c_str(), nullptr));
}

TStatus CRapiConnection::RemoveDirectory(std::string_view path) const {
    return StatusOf(*m_calls, m_calls->CeRemoveDirectory(Utf16FromUtf8(path).c_str()));
}

TStatus CRapiConnection::DeleteFile(std::string_view path) const {
    return StatusOf(*m_calls, m_calls->CeDeleteFile(Utf16FromUtf8(path).c_str()));
}

static TStatus Move(const TRapiCalls& calls, std::string_view existing, std::string_view target) {
    return StatusOf(calls, calls.CeMoveFile(Utf16FromUtf8(existing).c_str(), Utf16FromUtf8(target).c_str()));
}

TStatus CRapiConnection::MoveFile(std::string_view existing, std::string_view target, bool keepExistingTarget) const {
    if (keepExistingTarget)
        return Move(*m_calls, existing, target);
    const std::string aside = std::string(target) + ".replaced";
    TResult<std::vector<std::string>> former = Find(*m_calls, std::string(target), false);
    if (former && former->empty()) {
        // A link that broke between the two moves of an earlier call has left the former file aside.
        former = Find(*m_calls, aside, false);
    } else if (former) {
        (void)DeleteFile(aside); // left over if an earlier call was interrupted at its end
        if (const TStatus moved = Move(*m_calls, target, aside); !moved)
            return moved;
    }
    if (!former)
        return former.Error();
    const TStatus moved = Move(*m_calls, existing, target);
    if (!former->empty())
        (void)(moved ? DeleteFile(aside) : Move(*m_calls, aside, target));
    return moved;
}

TResult<std::string> CRapiConnection::Invoke(std::string_view library, std::string_view function,
                                             std::string_view input) const {
    uint32_t size = 0;
    void* output = nullptr;
    const int32_t result =
        m_calls->CeRapiInvoke(Utf16FromUtf8(library).c_str(), Utf16FromUtf8(function).c_str(),
                              static_cast<uint32_t>(input.size()), input.data(), &size, &output, nullptr, 0);
    const std::unique_ptr<void, decltype(&std::free)> owned(output, std::free);
    if (result != 0)
        return LastError(*m_calls);
    return output ? std::string(static_cast<const char*>(output), size) : std::string();
}

// An open file of the device.
class CDeviceFile {
  public:
    enum EMode { Read, Create };

    CDeviceFile(const TRapiCalls& calls, std::string_view path, EMode mode) : m_calls(calls) {
        static constexpr uint32_t READING = 0x80000000, WRITING = 0x40000000;
        static constexpr uint32_t SHARE_READING = 1, CREATE_ALWAYS = 2, OPEN_EXISTING = 3;
        const bool reads = mode == Read;
        m_file = calls.CeCreateFile(Utf16FromUtf8(path).c_str(), reads ? READING : WRITING, reads ? SHARE_READING : 0,
                                    nullptr, reads ? OPEN_EXISTING : CREATE_ALWAYS, ATTRIBUTE_NORMAL, nullptr);
    }
    ~CDeviceFile() { (void)Close(); }
    CDeviceFile(const CDeviceFile&) = delete;
    CDeviceFile& operator=(const CDeviceFile&) = delete;

    bool IsOpen() const { return m_file != RAPI_NO_HANDLE; }

    TResult<uint32_t> GetSize() const {
        const uint32_t size = m_calls.CeGetFileSize(m_file, nullptr);
        return size == UINT32_MAX ? TResult<uint32_t>(LastError(m_calls)) : size;
    }

    TResult<std::string> ReadPart(size_t size) const {
        std::string part(size, '\0');
        uint32_t done = 0;
        const bool read = m_calls.CeReadFile(m_file, part.data(), static_cast<uint32_t>(size), &done, nullptr);
        return read && done == size ? TResult<std::string>(std::move(part)) : LastError(m_calls);
    }

    TStatus WritePart(std::string_view part) const {
        const auto size = static_cast<uint32_t>(part.size());
        uint32_t done = 0;
        const bool written = m_calls.CeWriteFile(m_file, part.data(), size, &done, nullptr);
        return StatusOf(m_calls, written && done == size);
    }

    TStatus Close() {
        const TRapiHandle file = std::exchange(m_file, RAPI_NO_HANDLE);
        return StatusOf(m_calls, file == RAPI_NO_HANDLE || m_calls.CeCloseHandle(file));
    }

  private:
    const TRapiCalls& m_calls;
    TRapiHandle m_file;
};

template<class TRead, class TWrite>
static TStatus CopyInParts(uint64_t size, const TRead& read, const TWrite& write, const TCopyProgress& progress) {
    static constexpr uint64_t PART = 65536;
    for (uint64_t done = 0; done < size;) {
        const TResult<std::string> part = read(done, std::min(size - done, PART));
        if (!part)
            return part.Error();
        if (const TStatus written = write(*part); !written)
            return written;
        done += part->size();
        if (progress && !progress(done, size))
            return SystemError(ECANCELED);
    }
    return {};
}

TStatus CRapiConnection::CopyFileFromDevice(std::string_view devicePath, const fs::path& localPath,
                                            const TCopyProgress& progress) const {
    const CDeviceFile source(*m_calls, devicePath, CDeviceFile::Read);
    if (!source.IsOpen())
        return LastError(*m_calls);
    const TResult<uint32_t> size = source.GetSize();
    if (!size)
        return size.Error();
    CReplacementFile target;
    if (const TStatus created = target.Create(localPath); !created)
        return created;
    const TStatus copied = CopyInParts(
        *size, [&](uint64_t, size_t count) { return source.ReadPart(count); },
        [&](std::string_view part) { return target.Write(part); }, progress);
    return copied ? target.Commit() : copied;
}

TStatus CRapiConnection::CopyFileToDevice(const fs::path& localPath, std::string_view devicePath,
                                          const TCopyProgress& progress) const {
    const TResult<std::string> content = ReadWholeFile(localPath);
    if (!content)
        return content.Error();
    const std::string temporary = std::string(devicePath) + ".tmp";
    CDeviceFile target(*m_calls, temporary, CDeviceFile::Create);
    if (!target.IsOpen())
        return LastError(*m_calls);
    TStatus copied = CopyInParts(
        content->size(), [&](uint64_t done, size_t count) { return TResult(content->substr(done, count)); },
        [&](std::string_view part) { return target.WritePart(part); }, progress);
    const TStatus closed = target.Close();
    if (copied)
        copied = closed ? MoveFile(temporary, devicePath, false) : closed;
    if (!copied)
        (void)DeleteFile(temporary);
    return copied;
}
