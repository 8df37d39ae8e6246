#pragma once

#include "platform/Result.h"

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Files, folders and settings of a connected handheld analyser, and calls into its own program. Paths are the device's
// ("\\Application Data\\x.db"), and so are the codes of errors. A search tells what is not there by an empty result,
// and a broken link by an error: the two are never mixed up.

struct TRapiCalls;

std::string JoinDevicePath(std::string_view parent, std::string_view name);
// Whether the device says that the key, file or folder is not there.
bool IsMissingOnDevice(const TError& error);

// A key of the device's registry. It keeps its connection open.
class CRapiKey {
  public:
    CRapiKey(std::shared_ptr<const TRapiCalls> calls, std::shared_ptr<void> key)
        : m_calls(std::move(calls)), m_key(std::move(key)) {}

    TResult<CRapiKey> OpenKey(std::string_view path) const;
    TResult<std::optional<CRapiKey>> FindKey(std::string_view path) const; // a missing one is no error
    TStatus DeleteKey(std::string_view path) const;

    // In the device's order.
    TResult<std::vector<std::string>> KeyNames() const; // the next level only
    TResult<std::vector<std::string>> ValueNames() const;

    // A value of another kind counts as missing.
    TResult<std::optional<std::string>> QueryString(std::string_view name) const;

  private:
    std::shared_ptr<const TRapiCalls> m_calls;
    std::shared_ptr<void> m_key;
};

// Bytes done and in all, after each part of 64 KB; false cancels.
using TCopyProgress = std::function<bool(uint64_t done, uint64_t size)>;

// The connection to the device, a light handle: it ends with its last copy and the last key.
class CRapiConnection {
  public:
    // Error codes are HRESULTs: 0x80070002 when this computer has no link to handheld analysers, 0x800705B4 when none
    // answers in time.
    static TResult<CRapiConnection> Connect(std::chrono::milliseconds longest);

    CRapiKey CurrentUser() const; // the root of the user's settings

    enum EFolder { APPLICATION_DATA = 26, PROGRAM_FILES = 38 };
    std::string GetSpecialFolderPath(EFolder folder, std::string_view otherwise) const;

    // Whole paths in the device's order; none when there is no such folder.
    TResult<std::vector<std::string>> FindFiles(std::string_view folder, std::string_view mask = "*.*") const;
    TResult<std::vector<std::string>> FindFolders(std::string_view folder) const;
    // The first file that a path with "*" or "?" in its last part matches. Any other path is taken as it is.
    TResult<std::optional<std::string>> ResolveWildcardPath(const std::string& path) const;

    TStatus CreateDirectory(std::string_view path) const; // ERROR_ALREADY_THERE when there is one
    TStatus RemoveDirectory(std::string_view path) const; // an empty one
    TStatus DeleteFile(std::string_view path) const;
    // An existing target is deleted only after the moved file has taken its place.
    TStatus MoveFile(std::string_view existing, std::string_view target, bool keepExistingTarget) const;

    // The target is replaced by the complete copy alone; after a failure or ERROR_CANCELLED_BY_USER it is as it was.
    TStatus CopyFileFromDevice(std::string_view devicePath, const std::filesystem::path& localPath,
                               const TCopyProgress& progress = {}) const;
    TStatus CopyFileToDevice(const std::filesystem::path& localPath, std::string_view devicePath,
                             const TCopyProgress& progress = {}) const;

    // Calls a function of a library on the device and gives its answer.
    TResult<std::string> Invoke(std::string_view library, std::string_view function, std::string_view input) const;

  private:
    explicit CRapiConnection(std::shared_ptr<const TRapiCalls> calls) : m_calls(std::move(calls)) {}

    std::shared_ptr<const TRapiCalls> m_calls;
};
