#pragma once

#include <optional>
#include <string>
#include <string_view>

// Searches without regard to case, for templates, settings texts and words inside longer ones. Positions count bytes;
// std::string::npos means that there is none. An empty part is found where the search begins. To search in a range,
// give that piece of the text.

// The first occurrence that begins at or after `from`.
size_t FindNoCase(std::string_view text, std::string_view part, size_t from = 0);
// The last occurrence that begins at or before `from`.
size_t ReverseFindNoCase(std::string_view text, std::string_view part, size_t from = std::string_view::npos);
// Replacements are not searched again.
std::string ReplaceAllNoCase(std::string_view text, std::string_view part, std::string_view replacement);

// The value of a line "key=value" below the line "[section]"; lines before the first section belong to the section "".
// Names are found without regard to case, the first of several holds, and blanks count everywhere.
std::optional<std::string> GetIniValue(std::string_view document, std::string_view section, std::string_view key);
