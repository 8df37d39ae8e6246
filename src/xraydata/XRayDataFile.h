#pragma once

#include "platform/Result.h"
#include "xraydata/XRayDataSet.h"

#include <filesystem>

// One data set as an SQLite file of its own: what the handheld analyser gets with a measurement mode, and what a
// product may name in place of the reference database. Angles and voltage keep one decimal.

// On failure an existing file is as it was.
TStatus WriteXRayDataFile(const std::filesystem::path& path, const TXRayDataSet& dataSet);

// The data set comes sorted.
TResult<TXRayDataSet> ReadXRayDataFile(const std::filesystem::path& path);
