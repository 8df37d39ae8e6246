#pragma once

#include "device/DppSettings.h"

#include <span>
#include <vector>

// Where the parameters lie in a settings block and in an INI file. Only DppSettings.cpp needs to know.

struct TDppField {
    EDppParameter parameter;
    const char* key; // null: the file holds it as a part of another field
    int offset;      // of its first byte; the low byte comes first
    int bits;        // fields of 32 bits have a sign
    const char* section = "Pulse processor settings";
    int shift = 0; // of its lowest bit
};

// In the order of the file.
std::vector<TDppField> DppFields(EDppKind kind);
