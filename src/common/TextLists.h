#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

using TStringList = std::vector<std::string>;

// Cuts at every character of `delimiters`; a delimiter at the end adds no empty piece. What JoinStringList joined with
// one of them comes back as it was, as long as no item holds a delimiter.
TStringList SplitStringList(std::string_view text, std::string_view delimiters);
std::string JoinStringList(const TStringList& list, char separator);
// Adds an item to a list that is kept as one text.
void AppendToList(std::string& list, std::string_view separator, std::string_view item);

std::optional<size_t> FindString(std::string_view text, const TStringList& list);
std::optional<size_t> FindStringNoCase(std::string_view text, const TStringList& list);

// Takes the last token off the end of `rest`, with the delimiters around it; none when nothing else is left.
std::optional<std::string_view> StrTokReverse(std::string_view& rest, std::string_view delimiters);

// The names with separators between them, in at most `maxCharacters`: what does not fit is replaced by the ellipsis.
std::string JoinNames(const TStringList& names, std::string_view separator, std::string_view ellipsis,
                      size_t maxCharacters);

// Orders texts so that "Sample 2" comes before "Sample 10": digits count by their value, of any length, and come before
// other characters; those are compared with regard to case. Below, above or equal 0.
int CompareNatural(std::string_view a, std::string_view b);
