#pragma once

#include "platform/Result.h"

#include <filesystem>

// The folders of the data root. Asking for one does not create it.
std::filesystem::path DatabaseEditsFolder();
std::filesystem::path ReportTemplatesFolder();
std::filesystem::path StandardsFolder();

// Gives the data root the alloys, report templates and standards that came with the program, where it has no such
// folder. The default profile, the products and their reference database are provided when they are loaded.
TStatus ProvideInstalledData();
