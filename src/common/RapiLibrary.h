#pragma once

#include <cstdint>
#include <memory>

// The library that links this computer to handheld analysers, as it exports its functions. Texts are UTF-16 with a
// NUL at their end, whatever a call fills in is the caller's memory, flags and codes are those of the device.

using TRapiHandle = void*;
inline const TRapiHandle RAPI_NO_HANDLE = reinterpret_cast<TRapiHandle>(intptr_t{-1});

// The codes with which a search and an enumeration end.
constexpr int32_t RAPI_NO_MORE_FILES = 18;
constexpr int32_t RAPI_NO_MORE_ITEMS = 259;
// A device that lists more names in one folder or key is taken to be faulty.
constexpr uint32_t RAPI_MOST_NAMES = 100000;

struct TRapiInit {
    uint32_t size = sizeof(TRapiInit);
    int32_t event = -1; // a descriptor that can be read once `result` stands; it is the library's
    int32_t result = 0;
};

struct TRapiFindData {
    uint32_t attributes;
    uint32_t times[6];
    uint32_t sizeHigh;
    uint32_t sizeLow;
    uint32_t objectId;
    char16_t name[260];
};

extern "C" {
int32_t CeRapiInitEx(TRapiInit* init);
int32_t CeRapiUninit();
int32_t CeRegOpenKeyEx(TRapiHandle key, const char16_t* path, uint32_t reserved, uint32_t access, TRapiHandle* opened);
int32_t CeRegEnumKeyEx(TRapiHandle key, uint32_t index, char16_t* name, uint32_t* nameLength, uint32_t* reserved,
                       char16_t* type, uint32_t* typeLength, uint64_t* lastWrite);
int32_t CeRegCreateKeyEx(TRapiHandle key, const char16_t* path, uint32_t reserved, const char16_t* type,
                         uint32_t options, uint32_t access, void* security, TRapiHandle* opened, uint32_t* disposition);
int32_t CeRegCloseKey(TRapiHandle key);
int32_t CeRegDeleteKey(TRapiHandle key, const char16_t* path);
int32_t CeRegEnumValue(TRapiHandle key, uint32_t index, char16_t* name, uint32_t* nameLength, uint32_t* reserved,
                       uint32_t* type, void* data, uint32_t* dataSize);
int32_t CeRegDeleteValue(TRapiHandle key, const char16_t* name);
int32_t CeRegQueryInfoKey(TRapiHandle key, char16_t* type, uint32_t* typeLength, uint32_t* reserved, uint32_t* keys,
                          uint32_t* longestKey, uint32_t* longestType, uint32_t* values, uint32_t* longestName,
                          uint32_t* longestValue, uint32_t* security, uint64_t* lastWrite);
int32_t CeRegQueryValueEx(TRapiHandle key, const char16_t* name, uint32_t* reserved, uint32_t* type, void* data,
                          uint32_t* dataSize);
int32_t CeRegSetValueEx(TRapiHandle key, const char16_t* name, uint32_t reserved, uint32_t type, const void* data,
                        uint32_t dataSize);
uint32_t CeGetLastError();
uint32_t CeGetSpecialFolderPath(int32_t folder, uint32_t pathLength, char16_t* path);
int32_t CeCreateDirectory(const char16_t* path, void* security);
int32_t CeRemoveDirectory(const char16_t* path);
TRapiHandle CeCreateFile(const char16_t* path, uint32_t access, uint32_t share, void* security, uint32_t disposition,
                         uint32_t attributes, TRapiHandle model);
int32_t CeReadFile(TRapiHandle file, void* bytes, uint32_t size, uint32_t* done, void* overlapped);
int32_t CeWriteFile(TRapiHandle file, const void* bytes, uint32_t size, uint32_t* done, void* overlapped);
int32_t CeCloseHandle(TRapiHandle file);
uint32_t CeGetFileSize(TRapiHandle file, uint32_t* sizeHigh);
int32_t CeDeleteFile(const char16_t* path);
int32_t CeCopyFile(const char16_t* existing, const char16_t* target, int32_t failIfExists);
int32_t CeMoveFile(const char16_t* existing, const char16_t* target); // never replaces
TRapiHandle CeFindFirstFile(const char16_t* pattern, TRapiFindData* found);
int32_t CeFindNextFile(TRapiHandle search, TRapiFindData* found);
int32_t CeFindClose(TRapiHandle search);
// The caller frees the output with free().
int32_t CeRapiInvoke(const char16_t* library, const char16_t* function, uint32_t inputSize, const void* input,
                     uint32_t* outputSize, void** output, void** stream, uint32_t reserved);
}

#define RAPI_CALLS(CALL)                                                                                               \
    CALL(CeRapiInitEx)                                                                                                 \
    CALL(CeRapiUninit)                                                                                                 \
    CALL(CeRegOpenKeyEx)                                                                                               \
    CALL(CeRegEnumKeyEx)                                                                                               \
    CALL(CeRegCreateKeyEx)                                                                                             \
    CALL(CeRegCloseKey)                                                                                                \
    CALL(CeRegDeleteKey)                                                                                               \
    CALL(CeRegEnumValue)                                                                                               \
    CALL(CeRegDeleteValue)                                                                                             \
    CALL(CeRegQueryInfoKey)                                                                                            \
    CALL(CeRegQueryValueEx)                                                                                            \
    CALL(CeRegSetValueEx)                                                                                              \
    CALL(CeGetLastError)                                                                                               \
    CALL(CeGetSpecialFolderPath)                                                                                       \
    CALL(CeCreateDirectory)                                                                                            \
    CALL(CeRemoveDirectory)                                                                                            \
    CALL(CeCreateFile)                                                                                                 \
    CALL(CeReadFile)                                                                                                   \
    CALL(CeWriteFile)                                                                                                  \
    CALL(CeCloseHandle)                                                                                                \
    CALL(CeGetFileSize)                                                                                                \
    CALL(CeDeleteFile)                                                                                                 \
    CALL(CeCopyFile)                                                                                                   \
    CALL(CeMoveFile)                                                                                                   \
    CALL(CeFindFirstFile)                                                                                              \
    CALL(CeFindNextFile)                                                                                               \
    CALL(CeFindClose)                                                                                                  \
    CALL(CeRapiInvoke)

// All of them, each under its own name.
struct TRapiCalls {
#define RAPI_MEMBER(name) decltype(&::name) name;
    RAPI_CALLS(RAPI_MEMBER)
#undef RAPI_MEMBER
};

// "librapi.so" beside the program, or the library that the environment variable WYV_RAPI_LIBRARY names. Null when it
// is missing or lacks one of the functions.
std::shared_ptr<const TRapiCalls> LoadRapiLibrary();
