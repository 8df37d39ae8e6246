#pragma once

#include "platform/Result.h"

#include <cstdint>
#include <filesystem>
#include <vector>

// What an expert may correct of an X-ray line.
struct TLineValues {
    int32_t Xkey = 0;
    float Energy = 0;          // keV
    double NewProbability = 0; // a fraction; users see a percentage
    bool operator==(const TLineValues&) const = default;
};

// Whether they agree in the digits that the line editor shows.
bool IsSameEnergy(const TLineValues& a, const TLineValues& b);
bool IsSameProbability(const TLineValues& a, const TLineValues& b);

// The values that corrected lines had before their first change, in the order of those changes, each line once.
using TLineOriginal = TLineValues;
using TLineOriginals = std::vector<TLineOriginal>;

// In the folder "DBEdits" of the data root. Reference databases of the same name share the file.
std::filesystem::path LineOriginalsPath(const std::filesystem::path& database);

// A file that is missing, damaged or of another kind has none.
TLineOriginals LoadLineOriginals(const std::filesystem::path& path);
// Without any the file is deleted. On failure it is as it was.
TStatus SaveLineOriginals(const std::filesystem::path& path, const TLineOriginals& originals);
