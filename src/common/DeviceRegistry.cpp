#include "common/DeviceFiles.h"
#include "common/RapiLibrary.h"
#include "platform/Files.h"
#include "platform/Text.h"

#include <algorithm>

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
static std::vector<std::string> ListNames(const TEnumerate& enumerate) {
    std::vector<std::string> names;
    char16_t name[260];
    for (uint32_t index = 0;; index++) {
        uint32_t length = std::size(name);
        if (enumerate(index, name, &length) != 0)
            return names;
        names.push_back(Utf8FromUtf16({name, std::min<size_t>(length, std::size(name))}));
    }
}

std::vector<std::string> CRapiKey::KeyNames() const {
    return ListNames([this](uint32_t index, char16_t* name, uint32_t* length) {
        return m_calls->CeRegEnumKeyEx(m_key.get(), index, name, length, nullptr, nullptr, nullptr, nullptr);
    });
}

std::vector<std::string> CRapiKey::ValueNames() const {
    return ListNames([this](uint32_t index, char16_t* name, uint32_t* length) {
        return m_calls->CeRegEnumValue(m_key.get(), index, name, length, nullptr, nullptr, nullptr, nullptr);
    });
}

std::optional<std::string> CRapiKey::QueryString(std::string_view name) const {
    const std::u16string wideName = Utf16FromUtf8(name);
    uint32_t type = 0;
    uint32_t size = 0;
    if (m_calls->CeRegQueryValueEx(m_key.get(), wideName.c_str(), nullptr, &type, nullptr, &size) != 0 ||
        type != REG_SZ)
        return std::nullopt;
    std::u16string text(size / 2 + 1, u'\0');
    if (m_calls->CeRegQueryValueEx(m_key.get(), wideName.c_str(), nullptr, nullptr, text.data(), &size) != 0)
        return std::nullopt;
    return Utf8FromUtf16(text.c_str());
}

std::string CRapiKey::GetString(std::string_view name, std::string_view otherwise) const {
    return QueryString(name).value_or(std::string(otherwise));
}

std::optional<uint32_t> CRapiKey::QueryDword(std::string_view name) const {
    uint32_t type = 0;
    uint32_t value = 0;
    uint32_t size = sizeof(value);
    const int32_t code =
        m_calls->CeRegQueryValueEx(m_key.get(), Utf16FromUtf8(name).c_str(), nullptr, &type, &value, &size);
    return code == 0 && type == REG_DWORD ? std::optional(value) : std::nullopt;
}

bool CRapiKey::ValueExists(std::string_view name) const {
    return m_calls->CeRegQueryValueEx(m_key.get(), Utf16FromUtf8(name).c_str(), nullptr, nullptr, nullptr, nullptr) ==
           0;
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
