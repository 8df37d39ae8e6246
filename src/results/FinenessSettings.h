#pragma once

#include <cstdint>
#include <string>
#include <vector>

// A precious metal: its hallmark standards in per mille, descending, and how its fineness is shown.
struct TFinenessEntry {
    int32_t number = 0;
    bool showKarat = false;
    int decimals = 1;
    std::vector<double> standards;

    // The mass fraction below which a sample is no article of this metal: its lowest standard.
    double MinimumContent() const { return standards.back() / 1000; }
};

struct TFinenessSettings {
    std::vector<TFinenessEntry> entries; // the first that a sample holds enough of gives its fineness
    std::string karatUnit;
    std::string milleUnit;

    // Null when it is no precious metal.
    const TFinenessEntry* Find(int32_t number) const;
};

// With the texts of the current resource library.
TFinenessSettings MakeFinenessSettings();
// The program's settings, made at the first call.
const TFinenessSettings& GetFinenessSettings();
