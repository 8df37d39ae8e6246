#pragma once

#include "common/PropertyStore.h"

#include <chrono>
#include <filesystem>
#include <optional>

// When a measurement began: local time of the place where it was made, a property of its spectrum.
using TLocalTime = std::chrono::local_time<std::chrono::milliseconds>;

std::optional<TLocalTime> GetAcquisitionStart(const CPropertyStore& properties);
void SetAcquisitionStart(CPropertyStore& properties, TLocalTime time);

// Last access and last change of a file. A file that cannot take them keeps its own.
void SetFileTime(const std::filesystem::path& path, TLocalTime time);
