#pragma once

#include "common/DeviceFiles.h"
#include "platform/Questions.h"

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

// Alloys databases on a connected handheld analyser.
namespace Kez {

// The path under which such a database is a document like any other: a mark, then the path on the device.
std::filesystem::path MakeHandheldPath(std::string_view devicePath);
// The path on the device; none for a file of this computer.
std::optional<std::string> ParseHandheldPath(const std::filesystem::path& path);

// Gives none when there is no connection; the user has then been told.
std::optional<CRapiConnection> ConnectHandheld(CQuestions& questions);

struct THandheldDb {
    std::string folder; // the name of the program's folder that holds it
    std::string path;   // on the device
};

// The databases that the user may edit, in the device's order. When there are none, the user has been told why.
std::vector<THandheldDb> FindHandheldDbs(CQuestions& questions);

} // namespace Kez
