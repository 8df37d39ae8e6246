#pragma once

#include "platform/Settings.h"

#include <filesystem>
#include <string_view>

// The first of "name.ext", "name (2).ext", "name (3).ext" that does not exist. An empty folder is the system's
// temporary one. The extension, with or without its dot, is added only to a name that has none.
std::filesystem::path MakeUniqueFileName(const std::filesystem::path& folder, std::string_view name,
                                         std::string_view extension);

// For a file that another program still has to read: it is deleted when this program ends.
void ScheduleFileDeletion(CSettings& settings, const std::filesystem::path& path);
// A file that is in use or cannot be deleted stays scheduled.
void DeleteScheduledFiles(CSettings& settings);
