#pragma once

#include "common/Elements.h"
#include "platform/Result.h"

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

// A composition as text: lines like "Fe: 70.5", in percent; in memory mass fractions.

TResult<std::vector<TElementValuePair>> ParseCompositionText(std::string_view text);
std::string FormatCompositionText(const std::vector<TElementValuePair>& composition);

// The same text as a file.
TResult<std::vector<TElementValuePair>> LoadCompositionFile(const std::filesystem::path& path);
TStatus SaveCompositionFile(const std::filesystem::path& path, const std::vector<TElementValuePair>& composition);
