#pragma once

#include <cstdint>
#include <string_view>

// The English names under which the hallmarking service knows the elements, 1 to 118, in lower case.

const char* EnglishElementName(int32_t number);        // "?" when there is none, empty for 0
int32_t ElementFromEnglishName(std::string_view name); // without regard to case; 0 when there is none
