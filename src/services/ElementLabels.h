#pragma once

#include "services/Services.h"

#include <cstdint>
#include <string>

// The symbol or the name, as the user prefers.
std::string GetElementLabel(const TServices& services, int32_t number);
