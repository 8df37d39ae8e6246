#pragma once

#include "platform/Files.h"
#include "platform/Settings.h"

#include <filesystem>
#include <functional>
#include <map>
#include <set>
#include <string>

class CWyvDoc;

// Copies of unsaved measurements, for the user: what the next start finds when the program dies or has to end. Each
// belongs to an open document, see CWyvDoc::KeepCopy. Here are their files, and the one list of those of which the next
// start must tell.

// A measurement stays there while its document is open, and then until a hundred later ones are there. So the user can
// save nothing there.
std::filesystem::path CopiesFolder(const CSettings& settings);
// Named after the sample and the time of its measurement, without an extension: twins share it. It is free, or that of
// `former`.
std::filesystem::path NameCopy(const CSettings& settings, const std::filesystem::path& folder, const CWyvDoc& document,
                               const std::filesystem::path& former);
TStatus WriteCopy(CSettings settings, const std::filesystem::path& copy, const CWyvDoc& document, EFlush flush);
void DeleteCopy(CSettings settings, const std::filesystem::path& copy);
// Those of open documents are named without their extension.
void DeleteOldCopies(const CSettings& settings, const std::set<std::string>& ofOpenDocuments);

void PutOnList(CSettings settings, const std::filesystem::path& copy);
// The user knows what becomes of it.
void TakeOffList(CSettings settings, const std::filesystem::path& copy);
// The names of the measurements by their folders. From now on only those of open documents are listed.
std::map<std::filesystem::path, std::set<std::string>>
TakeListedCopies(CSettings settings, const std::function<bool(const std::filesystem::path&)>& isOpen);
