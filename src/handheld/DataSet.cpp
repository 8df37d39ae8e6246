#include "handheld/DataSet.h"

#include "common/Ids.h"
#include "common/Numbers.h"
#include "handheld/Ids.h"
#include "handheld/ModeText.h"
#include "platform/Resources.h"

#include <QDir>

namespace fs = std::filesystem;

static constexpr const char* ROOT_KEY = "Software\\Tornhale\\SpraxCe";

std::string GetHandheldKey(std::string_view item) {
    return JoinDevicePath(ROOT_KEY, item);
}

TError LinkError(const TError& cause) {
    return MakeError(IDS_HANDHELD_LINK_FAILED, cause.text);
}

template<class TItem>
static const TItem* FindNamed(const std::vector<TItem>& items, std::string_view name) {
    const auto found = std::ranges::find_if(items, [&](const TItem& item) { return EqualNoCase(item.name, name); });
    return found == items.end() ? nullptr : &*found;
}

const THandheldKey* THandheldKey::FindKey(std::string_view keyName) const {
    return FindNamed(keys, keyName);
}

std::optional<std::string> THandheldKey::FindText(std::string_view valueName) const {
    const TValue* value = FindNamed(values, valueName);
    return value ? std::optional(value->text) : std::nullopt;
}

std::optional<double> THandheldKey::Number(std::string_view valueName) const {
    return ParseDouble(Text(valueName));
}

std::optional<int32_t> THandheldKey::Integer(std::string_view valueName) const {
    return ParseInt(Text(valueName));
}

bool THandheldKey::Flag(std::string_view valueName, bool otherwise) const {
    return ParseBoolText(Text(valueName)).value_or(otherwise);
}

static TStatus CopyKey(const CRapiKey& key, int levels, THandheldKey& copy) {
    const TResult<std::vector<std::string>> valueNames = key.ValueNames();
    if (!valueNames)
        return valueNames.Error();
    for (const std::string& name : *valueNames) {
        const TResult<std::optional<std::string>> text = key.QueryString(name);
        if (!text)
            return text.Error();
        if (*text)
            copy.values.push_back({name, **text});
    }
    if (levels == 0)
        return {};

    const TResult<std::vector<std::string>> keyNames = key.KeyNames();
    if (!keyNames)
        return keyNames.Error();
    for (const std::string& name : *keyNames) {
        const TResult<CRapiKey> below = key.OpenKey(name);
        if (!below)
            return below.Error();
        copy.keys.push_back({.item = JoinDevicePath(copy.item, name), .name = name});
        if (const TStatus copied = CopyKey(*below, levels - 1, copy.keys.back()); !copied)
            return copied;
    }
    return {};
}

TResult<std::optional<THandheldKey>> FindHandheldKey(const CRapiConnection& device, const std::string& item,
                                                     int levels) {
    const TResult<std::optional<CRapiKey>> key = device.CurrentUser().FindKey(GetHandheldKey(item));
    if (!key)
        return LinkError(key.Error());
    if (!*key)
        return std::optional<THandheldKey>();
    THandheldKey copy{.item = item, .name = item.substr(item.rfind('\\') + 1)};
    if (const TStatus copied = CopyKey(**key, levels, copy); !copied)
        return LinkError(copied.Error());
    return std::optional(std::move(copy));
}

TResult<THandheldKey> ReadHandheldKey(const CRapiConnection& device, const std::string& item, int levels) {
    TResult<std::optional<THandheldKey>> key = FindHandheldKey(device, item, levels);
    if (!key)
        return key.Error();
    if (!*key)
        return MakeError(IDS_HANDHELD_KEY_MISSING, item);
    return std::move(**key);
}

TResult<THandheldDataSet> GetHandheldDataSet(const CRapiConnection& device) {
    const TResult<std::optional<CRapiKey>> root = device.CurrentUser().FindKey(ROOT_KEY);
    if (!root)
        return LinkError(root.Error());
    THandheldDataSet dataSet;
    if (*root) {
        const TResult<std::optional<std::string>> name = (*root)->QueryString("Dataset");
        if (!name)
            return LinkError(name.Error());
        dataSet.name = name->value_or("");
    }
    dataSet.folder = device.GetSpecialFolderPath(CRapiConnection::APPLICATION_DATA, "\\Application Data") +
                     "\\Tornhale\\SpraxCe\\" + dataSet.name;
    return dataSet;
}

TStatus DeleteHandheldFolderFiles(const CRapiConnection& device, const std::string& folder) {
    const auto deleteAll = [&](const TResult<std::vector<std::string>>& paths) -> TStatus {
        if (!paths)
            return LinkError(paths.Error());
        for (const std::string& path : *paths)
            if (const TStatus deleted = device.DeleteFile(path); !deleted)
                return MakeError(IDS_HANDHELD_FILE_NOT_DELETED, path, deleted.Error().text);
        return {};
    };
    // Folders come first: they make it fail, and no file is lost then. Without its settings the rest is no mode.
    TStatus status = deleteAll(device.FindFolders(folder));
    if (status)
        status = deleteAll(device.FindFiles(folder, MODE_SETTINGS_FILE));
    return status ? deleteAll(device.FindFiles(folder)) : status;
}

TResult<fs::path> PathOf(const QTemporaryDir& folder) {
    if (!folder.isValid())
        return MakeError(IDS_FILE_NOT_WRITTEN, QDir::tempPath().toStdString(), folder.errorString().toStdString());
    return fs::path(folder.path().toStdString());
}

static std::string PlainExtension(std::string_view devicePath) {
    static constexpr size_t LONGEST = 16;
    static constexpr std::string_view PLAIN = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    const size_t end = devicePath.find_last_not_of(PLAIN);
    const bool hasExtension = end != std::string_view::npos && devicePath[end] == '.';
    return hasExtension ? std::string(devicePath.substr(end, LONGEST)) : std::string();
}

TResult<fs::path> CFetchedFiles::Fetch(const std::string& devicePath) {
    const TResult<fs::path> folder = PathOf(m_folder);
    if (!folder)
        return folder;
    const TResult<std::optional<std::string>> source = m_device.ResolveWildcardPath(devicePath);
    if (!source)
        return LinkError(source.Error());
    if (!*source)
        return MakeError(IDS_HANDHELD_FILE_MISSING, devicePath);
    const fs::path copy = *folder / (std::to_string(++m_count) + PlainExtension(**source));
    if (const TStatus copied = m_device.CopyFileFromDevice(**source, copy); !copied)
        return MakeError(IDS_HANDHELD_FILE_NOT_FETCHED, **source, copy.string(), copied.Error().text);
    return copy;
}

TResult<THardwareProfile> CFetchedFiles::FetchProfile(const THandheldDataSet& dataSet) {
    const std::string pattern = dataSet.FolderOf("Profile\\*.spraxprofile");
    const TResult<fs::path> file = Fetch(pattern);
    if (!file)
        return file.Error();
    const TResult<THardwareProfile> profile = LoadHardwareProfileFile(*file);
    return profile ? profile : MakeError(IDS_FILE_NOT_READ, pattern, profile.Error().text);
}
