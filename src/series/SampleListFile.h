#pragma once

#include "platform/Result.h"
#include "series/SampleRun.h"

// Lists of samples as users make them: a row for each sample, with its name and perhaps a comment. Further cells, and
// rows without a name, are left out.

// A text file. Cells are separated by tabs; in a ".csv" file, as its first line has it. A quote counts only where it
// opens a cell, so that 5" is five inches; what it encloses may have several lines.
TResult<TSampleRun> ImportSampleList(const std::filesystem::path& path);

// Text from the clipboard, in which quotes mean nothing.
TSampleRun ParseSampleListText(std::string_view text, char separator = '\t');
