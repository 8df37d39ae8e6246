#include "common/ByteStream.h"
#include "common/DeviceFiles.h"
#include "common/RapiLibrary.h"
#include "platform/Files.h"
#include "platform/Text.h"

#include <algorithm>
#include <cerrno>

static constexpr uint32_t ALL_ACCESS = 0xF003F;
static constexpr uint32_t REG_SZ = 1; // the type of a text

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

TResult<std::optional<std::string>> CRapiKey::QueryString(std::string_view name) const {
    static constexpr uint32_t LARGEST_VALUE = 1 << 20;
    const std::u16string wideName = Utf16FromUtf8(name);
    uint32_t type = 0;
    uint32_t size = 0;
    const auto query = [&](void* data) {
        return StatusOf(m_calls->CeRegQueryValueEx(m_key.get(), wideName.c_str(), nullptr, &type, data, &size));
    };
    const TStatus found = query(nullptr);
    if (!found && !IsMissingOnDevice(found.Error()))
        return found.Error();
    if (!found || type != REG_SZ)
        return std::optional<std::string>();
    if (size > LARGEST_VALUE)
        return SystemError(EIO);
    std::string bytes(size, '\0');
    if (const TStatus read = query(bytes.data()); !read)
        return read.Error();
    return std::optional(std::string(UpToNul(Utf8FromUtf16LeBytes(bytes))));
}
