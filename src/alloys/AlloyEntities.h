#pragma once

#include "alloys/TripleVec.h"

#include <cstdint>
#include <string>
#include <vector>

// What an alloys database holds. Fields are changed freely; an update writes them (AlloysDB.h). `id` is the key of the
// entity's row: 0 while it has none, negative while the open transaction deletes it.
namespace AlloysDBSpace {

struct Element {
    int64_t id = 0;
    std::string name; // the symbol
    std::string fullName;
    int32_t atomicNumber = 0;
};

struct Country {
    int64_t id = 0;
    std::string name;
};

// One element's limits in one grade, as mass fractions: 0 below means "up to", 1 above means "from".
struct AlloyElement {
    Element* element = nullptr;
    double minConcentration = 0;
    double maxConcentration = 0;
};

struct Alloy {
    int64_t id = 0;
    std::string name;
    std::string description;
    std::vector<AlloyElement> elements;

    const AlloyElement* FindElement(int32_t atomicNumber) const;
};

// A specification standard with the grades that it lists.
struct Standard {
    explicit Standard(AlloysDB& db) : alloys(db) {}

    int64_t id = 0;
    std::string name;
    std::string description;
    Country* country = nullptr;
    TripleVec<Alloy*> alloys;
};

using AlloyTable = TripleVec<std::unique_ptr<Alloy>>;
using StandardTable = TripleVec<std::unique_ptr<Standard>>;
using ElementTable = TripleVec<std::unique_ptr<Element>>;
using CountryTable = TripleVec<std::unique_ptr<Country>>;

} // namespace AlloysDBSpace
