#pragma once

#include "handheld/ModeSettings.h"
#include "services/Services.h"

// Writes all files of the active product's mode into an empty folder, and lists them with the settings last. The error
// is a text for the user.
TResult<std::vector<std::filesystem::path>> WriteModeExportFolder(const TServices& services, const TModeSettings& mode,
                                                                  const std::filesystem::path& folder);
