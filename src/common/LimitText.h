#pragma once

#include <string>
#include <string_view>

// A limit of a content as users type it or copy it from documents and spreadsheets, such as "16.0–18.0" or "≤ 0.08":
// with "-", "<" and ">", and without blanks. Between two figures a blank stays, for "2 3" is not 23, and no number at
// all.
std::string CompactLimit(std::string_view text);
