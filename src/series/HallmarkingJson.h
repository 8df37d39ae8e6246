#pragma once

#include "series/HallmarkingJob.h"

// The messages of the hallmarking service, in UTF-8. The order of their members matters, and all values are strings.

std::string BuildJobRequestJson(std::string_view userName, std::string_view key);
std::string BuildResultsJson(std::string_view userName, std::string_view key, std::span<const TBisReading> readings);

// The error has the service's own message, or is ERROR_DAMAGED: the answer has not the form that was agreed.
TResult<std::vector<TBisJobSample>> ParseJobSamplesResponse(std::string_view answer);
TStatus ParsePostResponse(std::string_view answer);
