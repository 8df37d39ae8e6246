#pragma once

#include <functional>
#include <string>
#include <string_view>

// Earlier versions stored names in the user's code page alone, with "?" for each letter that it lacks: "?????". Such a
// name is shown as damaged and gets a number where several look alike, so that each can be told from the others and
// renamed. Any other name stays as it is.
std::string MarkDamagedName(std::string_view name, const std::function<bool(const std::string&)>& isFree);

// The first name that MarkDamagedName gave to one of these letters, for what refers to it.
std::string MarkDamagedName(std::string_view name);
