#pragma once

#include "Bench.h"

#include "alloys/AlloyEdits.h"

#include <random>

// 10,000 grades of nine metals, with eight to twelve limits each, in 300 standards.
inline void MakeManyAlloys(const std::filesystem::path& file) {
    using namespace AlloysDBSpace;
    AlloysDB db;
    Need(db.Recreate(file).IsOk());
    Need(InitNewDatabase(db, EDbType::System).IsOk());
    for (int i = 0; i < 300; i++)
        db.standards.AddNew()->name = "Standard " + std::to_string(i);
    std::mt19937 random(1);
    const int bases[] = {26, 26, 26, 26, 28, 29, 13, 22, 27};
    const int others[] = {6, 14, 15, 16, 24, 25, 28, 29, 40, 41, 42, 50, 74};
    for (int i = 0; i < 10000; i++) {
        Alloy& alloy = *db.alloys.AddNew();
        alloy.name = "Grade " + std::to_string(i);
        alloy.description = "UNS S" + std::to_string(i * 7);
        const int base = bases[random() % std::size(bases)];
        alloy.elements.push_back({db.elements.FindByAtomicNumber(base), 0.6, 0.9});
        for (const int number : others)
            if (number != base && random() % 4) {
                const double low = number < 20 ? 0 : random() % 20 / 100.0;
                alloy.elements.push_back({db.elements.FindByAtomicNumber(number), low, low + 0.02});
            }
        db.standards.begin()[random() % 300]->alloys.Add(alloy);
    }
    Need(db.StoreAll().IsOk());
}
