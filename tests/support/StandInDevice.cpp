#include "support/StandInDevice.h"

#include "common/Paths.h"
#include "common/RapiLibrary.h"
#include "platform/Settings.h"
#include "platform/Text.h"
#include "support/DeviceKeys.h"

#include <algorithm>
#include <cerrno>
#include <cstring>

#include <fcntl.h>
#include <sys/eventfd.h>
#include <sys/stat.h>

namespace fs = std::filesystem;

extern "C" {
TStandInDevice StandInDevice;
}

static int ConnectedEvent = -1;
static std::optional<CSettings> Registry;
static int32_t LastErrorCode = 0;

static bool Did(bool succeeded) {
    LastErrorCode = succeeded ? 0 : SystemError().code;
    return succeeded;
}

static constexpr int32_t NOT_CONNECTED = 1167;

// Every call that goes over the link asks this first. Handles can be closed without it.
static bool IsLinked(const char* function = __builtin_FUNCTION()) {
    TStandInDevice& device = StandInDevice;
    device.calls++;
    if (device.failingFunction == function)
        device.failingCall = device.calls;
    const bool fails = device.failingCall != 0 &&
                       (device.recovers ? device.calls == device.failingCall : device.calls >= device.failingCall);
    LastErrorCode = fails || device.folder.empty() ? NOT_CONNECTED : 0;
    return LastErrorCode == 0;
}

// One connection at a time: one that was not ended shows.
int32_t CeRapiInitEx(TRapiInit* init) {
    if (ConnectedEvent >= 0)
        return static_cast<int32_t>(0x80004005);
    const bool isConnected = !StandInDevice.folder.empty();
    if (isConnected)
        Registry.emplace(StandInDevice.folder / "registry.db", "");
    init->event = ConnectedEvent = eventfd(isConnected, EFD_CLOEXEC);
    return 0;
}

int32_t CeRapiUninit() {
    Registry.reset();
    close(std::exchange(ConnectedEvent, -1));
    return 0;
}

uint32_t CeGetLastError() {
    return LastErrorCode;
}

// A key is the name of its section. One that has no values yet holds an empty one without a name.
static std::string SectionOf(TRapiHandle key, const char16_t* path = u"") {
    const std::string above = reinterpret_cast<uintptr_t>(key) == 0x80000001 ? "" : *static_cast<std::string*>(key);
    const std::string below = Utf8FromUtf16(path);
    return above + (above.empty() || below.empty() ? "" : "\\") + below;
}

static fs::path RegistryFile() {
    return StandInDevice.folder / "registry.db";
}

int32_t CeRegOpenKeyEx(TRapiHandle key, const char16_t* path, uint32_t, uint32_t, TRapiHandle* opened) {
    if (!IsLinked())
        return NOT_CONNECTED;
    const std::string section = SectionOf(key, path);
    if (KeysFrom(RegistryFile(), section).empty())
        return ERROR_FILE_MISSING;
    *opened = new std::string(section);
    return 0;
}

int32_t CeRegCloseKey(TRapiHandle key) {
    delete static_cast<std::string*>(key);
    return 0;
}

int32_t CeRegDeleteKey(TRapiHandle key, const char16_t* path) {
    if (!IsLinked())
        return NOT_CONNECTED;
    if (KeysFrom(RegistryFile(), SectionOf(key, path)).empty())
        return ERROR_FILE_MISSING;
    return Registry->DeleteSection(SectionOf(key, path)) ? 0 : ERROR_ACCESS_REFUSED;
}

static int32_t GiveName(const std::vector<std::string>& names, uint32_t index, char16_t* name, uint32_t* length) {
    if (index >= names.size())
        return RAPI_NO_MORE_ITEMS;
    const std::u16string wide = Utf16FromUtf8(names[index]);
    if (wide.size() >= *length)
        return 234;
    *length = static_cast<uint32_t>(wide.copy(name, wide.size()));
    name[wide.size()] = 0;
    return 0;
}

int32_t CeRegEnumKeyEx(TRapiHandle key, uint32_t index, char16_t* name, uint32_t* length, uint32_t*, char16_t*,
                       uint32_t*, uint64_t*) {
    if (!IsLinked())
        return NOT_CONNECTED;
    return GiveName(KeyNames(RegistryFile(), SectionOf(key)), index, name, length);
}

int32_t CeRegEnumValue(TRapiHandle key, uint32_t index, char16_t* name, uint32_t* length, uint32_t*, uint32_t*, void*,
                       uint32_t*) {
    if (!IsLinked())
        return NOT_CONNECTED;
    std::vector<std::string> names = Registry->ValueNames(SectionOf(key));
    std::erase(names, "");
    return GiveName(names, index, name, length);
}

int32_t CeRegQueryValueEx(TRapiHandle key, const char16_t* name, uint32_t*, uint32_t* type, void* data,
                          uint32_t* size) {
    if (!IsLinked())
        return NOT_CONNECTED;
    const std::string section = SectionOf(key), value = Utf8FromUtf16(name);
    if (!Registry->HasValue(section, value))
        return ERROR_FILE_MISSING;
    const std::optional<std::string> text = Registry->FindText(section, value);
    const int32_t number = Registry->GetInt(section, value);
    const std::u16string wide = Utf16FromUtf8(text.value_or(""));
    const void* stored = text ? static_cast<const void*>(wide.c_str()) : &number;
    const size_t storedSize = text ? 2 * (wide.size() + 1) : sizeof(number);
    if (type)
        *type = text ? 1 : 4;
    if (!size)
        return 0;
    const bool fits = !data || storedSize <= *size;
    *size = static_cast<uint32_t>(storedSize);
    if (data && fits)
        std::memcpy(data, stored, storedSize);
    return fits ? 0 : 234;
}

static fs::path Local(const char16_t* path) {
    return FindPathNoCase(StandInDevice.folder / "files" / PathFromStored(Utf8FromUtf16(path)).relative_path());
}

uint32_t CeGetSpecialFolderPath(int32_t folder, uint32_t length, char16_t* path) {
    if (!IsLinked())
        return 0;
    const std::u16string_view name = folder == 26 ? u"\\Application Data" : folder == 38 ? u"\\Program Files" : u"";
    path[name.copy(path, length)] = 0;
    return static_cast<uint32_t>(name.size());
}

int32_t CeCreateDirectory(const char16_t* path, void*) {
    return IsLinked() && Did(mkdir(Local(path).c_str(), 0777) == 0);
}

int32_t CeRemoveDirectory(const char16_t* path) {
    return IsLinked() && Did(rmdir(Local(path).c_str()) == 0);
}

int32_t CeDeleteFile(const char16_t* path) {
    return IsLinked() && Did(unlink(Local(path).c_str()) == 0);
}

static bool IsFree(const fs::path& path) {
    errno = EEXIST;
    return !fs::exists(path);
}

int32_t CeMoveFile(const char16_t* existing, const char16_t* target) {
    return IsLinked() && Did(IsFree(Local(target)) && rename(Local(existing).c_str(), Local(target).c_str()) == 0);
}

static int FileOf(TRapiHandle file) {
    return static_cast<int>(reinterpret_cast<intptr_t>(file));
}

TRapiHandle CeCreateFile(const char16_t* path, uint32_t, uint32_t, void*, uint32_t disposition, uint32_t, TRapiHandle) {
    if (!IsLinked())
        return RAPI_NO_HANDLE;
    const int file = open(Local(path).c_str(), disposition == 2 ? O_WRONLY | O_CREAT | O_TRUNC : O_RDONLY, 0666);
    Did(file >= 0);
    return reinterpret_cast<TRapiHandle>(intptr_t{file});
}

int32_t CeReadFile(TRapiHandle file, void* bytes, uint32_t size, uint32_t* done, void*) {
    if (!IsLinked())
        return false;
    const ssize_t count = read(FileOf(file), bytes, size);
    *done = static_cast<uint32_t>(std::max<ssize_t>(count, 0));
    return Did(count >= 0);
}

int32_t CeWriteFile(TRapiHandle file, const void* bytes, uint32_t size, uint32_t* done, void*) {
    if (!IsLinked())
        return false;
    const ssize_t count = write(FileOf(file), bytes, size);
    *done = static_cast<uint32_t>(std::max<ssize_t>(count, 0));
    return Did(count >= 0);
}

int32_t CeCloseHandle(TRapiHandle file) {
    return Did(close(FileOf(file)) == 0);
}

uint32_t CeGetFileSize(TRapiHandle file, uint32_t*) {
    if (!IsLinked())
        return UINT32_MAX;
    struct stat info = {};
    return Did(fstat(FileOf(file), &info) == 0) ? static_cast<uint32_t>(info.st_size) : UINT32_MAX;
}

// What is left of a search.
using TSearch = std::vector<fs::path>;

static bool TakeNext(TSearch& search, TRapiFindData* found) {
    LastErrorCode = search.empty() ? RAPI_NO_MORE_FILES : 0;
    if (search.empty())
        return false;
    *found = {.attributes = fs::is_directory(search.front()) ? 0x10u : 0x80u};
    Utf16FromUtf8(search.front().filename().string()).copy(found->name, std::size(found->name) - 1);
    search.erase(search.begin());
    return true;
}

TRapiHandle CeFindFirstFile(const char16_t* pattern, TRapiFindData* found) {
    if (!IsLinked())
        return RAPI_NO_HANDLE;
    const fs::path path = Local(pattern);
    auto search = std::make_unique<TSearch>();
    for (const auto& list : {ListFiles, ListFolders})
        std::ranges::copy(list(path.parent_path(), path.filename().string()), std::back_inserter(*search));
    if (path.filename() == "*.*")
        search->insert(search->end(), {path.parent_path() / "..", path.parent_path() / "."});
    if (!TakeNext(*search, found))
        return RAPI_NO_HANDLE;
    return search.release();
}

int32_t CeFindNextFile(TRapiHandle search, TRapiFindData* found) {
    return IsLinked() && TakeNext(*static_cast<TSearch*>(search), found);
}

int32_t CeFindClose(TRapiHandle search) {
    delete static_cast<TSearch*>(search);
    return true;
}

int32_t CeRapiInvoke(const char16_t* library, const char16_t* function, uint32_t inputSize, const void* input,
                     uint32_t* outputSize, void** output, void**, uint32_t) {
    if (!IsLinked())
        return static_cast<int32_t>(0x80004005);
    std::optional<std::string> answer;
    if (StandInDevice.program)
        answer = StandInDevice.program(Utf8FromUtf16(library), Utf8FromUtf16(function),
                                       {static_cast<const char*>(input), inputSize});
    errno = ENOENT;
    if (!Did(answer.has_value()))
        return static_cast<int32_t>(0x80004005);
    *outputSize = static_cast<uint32_t>(answer->size());
    *output = std::malloc(answer->size() + 1);
    std::memcpy(*output, answer->data(), answer->size());
    return 0;
}

// A library must have these too, although the programs never call them.
static constexpr int32_t NOT_IMPLEMENTED = 120;

int32_t CeRegCreateKeyEx(TRapiHandle, const char16_t*, uint32_t, const char16_t*, uint32_t, uint32_t, void*,
                         TRapiHandle*, uint32_t*) {
    return NOT_IMPLEMENTED;
}

int32_t CeRegQueryInfoKey(TRapiHandle, char16_t*, uint32_t*, uint32_t*, uint32_t*, uint32_t*, uint32_t*, uint32_t*,
                          uint32_t*, uint32_t*, uint32_t*, uint64_t*) {
    return NOT_IMPLEMENTED;
}

int32_t CeRegSetValueEx(TRapiHandle, const char16_t*, uint32_t, uint32_t, const void*, uint32_t) {
    return NOT_IMPLEMENTED;
}

int32_t CeRegDeleteValue(TRapiHandle, const char16_t*) {
    return NOT_IMPLEMENTED;
}

int32_t CeCopyFile(const char16_t*, const char16_t*, int32_t) {
    LastErrorCode = NOT_IMPLEMENTED;
    return false;
}
