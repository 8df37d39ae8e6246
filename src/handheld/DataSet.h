#pragma once

#include "common/DeviceFiles.h"
#include "profile/HardwareProfile.h"

#include <QTemporaryDir>

// The handheld keeps its modes and regimes as keys of its registry, and their files in the folder of its current data
// set. An item has the same path below both roots, like "Modes\\Gold". Errors are texts for the user.

constexpr const char* HANDHELD_MODES = "Modes";
constexpr const char* HANDHELD_XRAY_REGIMES = "XRayRegimes";
constexpr const char* HANDHELD_CALIBR_REGIMES = "CalibrRegimes";

// The whole path of an item's key, below the root of the user's settings.
std::string GetHandheldKey(std::string_view item);
// Wraps the failure of a search on the device.
TError LinkError(const TError& cause);

// A copy of a key with its text values, so that reading from it cannot fail. Names are found without regard to case.
struct THandheldKey {
    struct TValue {
        std::string name;
        std::string text;
    };

    std::string item; // its path
    std::string name;
    std::vector<TValue> values; // in the device's order, like the keys
    std::vector<THandheldKey> keys;

    const THandheldKey* FindKey(std::string_view keyName) const;
    std::optional<std::string> FindText(std::string_view valueName) const;
    std::string Text(std::string_view valueName) const { return FindText(valueName).value_or(""); }
    // A text that does not parse counts as missing.
    std::optional<double> Number(std::string_view valueName) const;
    std::optional<int32_t> Integer(std::string_view valueName) const;
    bool Flag(std::string_view valueName, bool otherwise = false) const;
};

// With so many levels of keys below it. The first gives none for a missing key, the second an error.
TResult<std::optional<THandheldKey>> FindHandheldKey(const CRapiConnection& device, const std::string& item,
                                                     int levels);
TResult<THandheldKey> ReadHandheldKey(const CRapiConnection& device, const std::string& item, int levels);

struct THandheldDataSet {
    std::string name; // empty: the handheld has none
    std::string folder;

    std::string FolderOf(std::string_view item) const { return JoinDevicePath(folder, item); }
};

TResult<THandheldDataSet> GetHandheldDataSet(const CRapiConnection& device);

// Stops at the first entry that cannot be deleted; a folder in it is such an entry. A missing folder has no files.
TStatus DeleteHandheldFolderFiles(const CRapiConnection& device, const std::string& folder);

// Copies of the device's files, which go away with the object. No text of the device takes part in their paths but the
// letters and digits of an extension.
class CFetchedFiles {
  public:
    explicit CFetchedFiles(const CRapiConnection& device) : m_device(device) {}

    // The last part of the path may have wildcards: the first file that matches is taken.
    TResult<std::filesystem::path> Fetch(const std::string& devicePath);
    TResult<THardwareProfile> FetchProfile(const THandheldDataSet& dataSet);

  private:
    const CRapiConnection& m_device;
    QTemporaryDir m_folder;
    int m_count = 0;
};

// The path of a temporary folder, or why it could not be made.
TResult<std::filesystem::path> PathOf(const QTemporaryDir& folder);
