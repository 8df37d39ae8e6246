#pragma once

#include "alloys/AlloyEdits.h"
#include "support/Fixture.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

// A new alloys database with the elements.
inline void MakeDatabase(AlloysDBSpace::AlloysDB& db, const std::filesystem::path& path) {
    ASSERT_TRUE(db.Recreate(path));
    ASSERT_TRUE(InitNewDatabase(db, AlloysDBSpace::EDbType::Custom));
}

struct TLimits {
    int32_t atomicNumber;
    double minimum;
    double maximum;
};

inline AlloysDBSpace::Alloy& AddAlloy(AlloysDBSpace::AlloysDB& db, const std::string& name,
                                      const std::vector<TLimits>& limits) {
    AlloysDBSpace::Alloy& alloy = *db.alloys.AddNew();
    alloy.name = name;
    for (const TLimits& limit : limits)
        alloy.elements.push_back({db.elements.FindByAtomicNumber(limit.atomicNumber), limit.minimum, limit.maximum});
    return alloy;
}

// Everything in memory as text, whatever its order and keys.
inline std::string Describe(const AlloysDBSpace::AlloysDB& db) {
    std::vector<std::string> lines;
    for (const auto& alloy : db.alloys) {
        std::vector<std::string> limits;
        for (const auto& limit : alloy->elements)
            limits.push_back(
                SafeFormat(" %s %.9f-%.9f", limit.element->name, limit.minConcentration, limit.maxConcentration));
        std::sort(limits.begin(), limits.end());
        lines.push_back("grade " + alloy->name + "|" + alloy->description);
        for (const std::string& limit : limits)
            lines.back() += limit;
    }
    for (const auto& standard : db.standards) {
        std::vector<std::string> grades;
        for (const auto* alloy : standard->alloys)
            grades.push_back(" " + alloy->name + "|" + alloy->description);
        std::sort(grades.begin(), grades.end());
        lines.push_back("standard " + standard->name + "|" + standard->description + "|" +
                        (standard->country ? standard->country->name : "-"));
        for (const std::string& grade : grades)
            lines.back() += grade;
    }
    for (const auto& country : db.countries)
        lines.push_back("country " + country->name);
    for (const auto& element : db.elements)
        lines.push_back("element " + element->name + "|" + element->fullName);
    std::sort(lines.begin(), lines.end());
    std::string text;
    for (const std::string& line : lines)
        text += line + "\n";
    return text;
}

// What a program finds that opens the file now.
inline std::string DescribeFile(const std::filesystem::path& path) {
    AlloysDBSpace::AlloysDB db;
    const TStatus opened = db.OpenAndLoad(path);
    return opened ? Describe(db) : opened.Error().text;
}
