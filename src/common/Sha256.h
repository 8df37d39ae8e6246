#pragma once

#include <string>
#include <string_view>

// The digest of the bytes, 32 bytes long.
std::string Sha256(std::string_view bytes);
