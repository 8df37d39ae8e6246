#include "common/ByteStream.h"
#include "common/DeviceFiles.h"
#include "common/RapiLibrary.h"
#include "platform/Files.h"
#include "platform/Text.h"

#include <algorithm>
#include <cerrno>

static constexpr uint32_t ALL_ACCESS = 0xF003F;
enum EValueType : uint32_t { REG_SZ = 1, REG_DWORD = 4 };

static TStatus StatusOf(int32_t code) {
    return code == 0 ? TStatus() : TError{code, FormatSystemError(code)};
}

static TResult<CRapiKey> OpenedKey(const std::shared_ptr<const TRapiCalls>& calls, int32_t code, TRapiHandle key) {
    if (const TStatus opened = StatusOf(code); !opened)
        return opened.Error();
    return CRapiKey(calls, std::shared_ptr<void>(key, [calls](TRapiHandle open) { calls->CeRegCloseKey(open); }));
}

TResult<CRapiKey> CRapiKey::OpenKey(std::string_view path) const {
    TRapiHandle key = nullptr;
    const int32_t code = m_calls->CeRegOpenKeyEx(m_key.get(), Utf16FromUtf8(path).c_str(), 0, ALL_ACCESS, &key);
    return OpenedKey(m_calls, code, key);
}

TResult<std::optional<CRapiKey>> CRapiKey::FindKey(std::string_view path) const {
    const TResult<CRapiKey> key = OpenKey(path);
    if (!key && !IsMissingOnDevice(key.Error()))
        return key.Error();
    return key ? std::optional(*key) : std::nullopt;
}

TResult<bool> CRapiKey::KeyExists(std::string_view path) const {
    const TResult<std::optional<CRapiKey>> key = FindKey(path);
    return key ? TResult<bool>(key->has_value()) : key.Error();
}

TResult<CRapiKey> CRapiKey::CreateKey(std::string_view path) const {
    TRapiHandle key = nullptr;
    const int32_t code = m_calls->CeRegCreateKeyEx(m_key.get(), Utf16FromUtf8(path).c_str(), 0, nullptr, 0, ALL_ACCESS,
                                                   nullptr, &key, nullptr);
    return OpenedKey(m_calls, code, key);
}

TStatus CRapiKey::DeleteKey(std::string_view path) const {
    return StatusOf(m_calls->CeRegDeleteKey(m_key.get(), Utf16FromUtf8(path).c_str()));
}

template<class TEnumerate>
static TResult<std::vector<std::string>> ListNames(const TEnumerate& enumerate) {
    std::vector<std::string> names;
    char16_t name[260];
    for (uint32_t index = 0; index < RAPI_MOST_NAMES; index++) {
        uint32_t length = std::size(name);
        const int32_t code = enumerate(index, name, &length);
        if (code == RAPI_NO_MORE_ITEMS)
            return names;
        if (code != 0)
            return StatusOf(code).Error();
        names.push_back(Utf8FromUtf16({name, std::min<size_t>(length, std::size(name))}));
    }
    return SystemError(EIO);
}

TResult<std::vector<std::string>> CRapiKey::KeyNames() const {
    return ListNames([this](uint32_t index, char16_t* name, uint32_t* length) {
        return m_calls->CeRegEnumKeyEx(m_key.get(), index, name, length, nullptr, nullptr, nullptr, nullptr);
    });
}

TResult<std::vector<std::string>> CRapiKey::ValueNames() const {
    return ListNames([this](uint32_t index, char16_t* name, uint32_t* length) {
        return m_calls->CeRegEnumValue(m_key.get(), index, name, length, nullptr, nullptr, nullptr, nullptr);
    });
}

namespace {

struct TValueKind {
    uint32_t type = 0; // 0: there is no such value
    uint32_t size = 0;
};

} // namespace

static TResult<TValueKind> QueryKind(const TRapiCalls& calls, TRapiHandle key, std::string_view name) {
    TValueKind kind;
    const TStatus status =
        StatusOf(calls.CeRegQueryValueEx(key, Utf16FromUtf8(name).c_str(), nullptr, &kind.type, nullptr, &kind.size));
    if (!status && !IsMissingOnDevice(status.Error()))
        return status.Error();
    return status ? kind : TValueKind();
}

// The bytes of a value of this type.
static TResult<std::optional<std::string>> QueryBytes(const TRapiCalls& calls, TRapiHandle key, std::string_view name,
                                                      EValueType type) {
    static constexpr uint32_t LARGEST_VALUE = 1 << 20;
    const TResult<TValueKind> kind = QueryKind(calls, key, name);
    if (!kind)
        return kind.Error();
    if (kind->type != type)
        return std::optional<std::string>();
    if (kind->size > LARGEST_VALUE)
        return SystemError(EIO);
    uint32_t size = kind->size;
    std::string bytes(size, '\0');
    const int32_t code =
        calls.CeRegQueryValueEx(key, Utf16FromUtf8(name).c_str(), nullptr, nullptr, bytes.data(), &size);
    if (code != 0)
        return StatusOf(code).Error();
    return std::optional(bytes);
}

TResult<std::optional<std::string>> CRapiKey::QueryString(std::string_view name) const {
    const TResult<std::optional<std::string>> bytes = QueryBytes(*m_calls, m_key.get(), name, REG_SZ);
    if (!bytes || !*bytes)
        return bytes;
    return std::optional(std::string(UpToNul(Utf8FromUtf16LeBytes(**bytes))));
}

TResult<std::optional<uint32_t>> CRapiKey::QueryDword(std::string_view name) const {
    const TResult<std::optional<std::string>> bytes = QueryBytes(*m_calls, m_key.get(), name, REG_DWORD);
    if (!bytes)
        return bytes.Error();
    return *bytes ? std::optional(CByteReader(**bytes).Read<uint32_t>()) : std::nullopt;
}

TResult<bool> CRapiKey::ValueExists(std::string_view name) const {
    const TResult<TValueKind> kind = QueryKind(*m_calls, m_key.get(), name);
    return kind ? TResult<bool>(kind->type != 0) : kind.Error();
}

static TStatus SetValue(const TRapiCalls& calls, TRapiHandle key, std::string_view name, EValueType type,
                        const void* data, size_t size) {
    return StatusOf(
        calls.CeRegSetValueEx(key, Utf16FromUtf8(name).c_str(), 0, type, data, static_cast<uint32_t>(size)));
}

TStatus CRapiKey::SetString(std::string_view name, std::string_view text) const {
    const std::u16string wide = Utf16FromUtf8(text);
    return SetValue(*m_calls, m_key.get(), name, REG_SZ, wide.c_str(), 2 * (wide.size() + 1));
}

TStatus CRapiKey::SetDword(std::string_view name, uint32_t value) const {
    return SetValue(*m_calls, m_key.get(), name, REG_DWORD, &value, sizeof(value));
}

TStatus CRapiKey::DeleteValue(std::string_view name) const {
    return StatusOf(m_calls->CeRegDeleteValue(m_key.get(), Utf16FromUtf8(name).c_str()));
}
