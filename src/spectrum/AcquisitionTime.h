#pragma once

#include "common/PropertyStore.h"

#include <chrono>
#include <filesystem>
#include <optional>

// When a measurement began: local time of the place where it was made, a property of its spectrum.
using TLocalTime = std::chrono::local_time<std::chrono::milliseconds>;

std::optional<TLocalTime> GetAcquisitionStart(const CPropertyStore& properties);
// None is stored as a time of zeros.
void SetAcquisitionStart(CPropertyStore& properties, std::optional<TLocalTime> time);

TLocalTime CurrentLocalTime();
// Of its last change; none when there is no such file.
std::optional<TLocalTime> GetFileTime(const std::filesystem::path& path);
// Last access and last change of a file. A file that cannot take them keeps its own.
void SetFileTime(const std::filesystem::path& path, TLocalTime time);
