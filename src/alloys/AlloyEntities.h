#pragma once

#include "alloys/TripleVec.h"

#include <cstdint>
#include <string>
#include <vector>

// What an alloys database holds. Fields are changed freely; an update writes them (AlloysDB.h).
namespace AlloysDBSpace {

struct TStoredRow {
    int64_t id = 0;       // the key; 0 until the row is stored
    bool deleted = false; // by the open transaction
};

struct Element : TStoredRow {
    std::string name; // the symbol
    std::string fullName;
    int32_t atomicNumber = 0;
};

struct Country : TStoredRow {
    std::string name;
};

// One element's limits in one grade, as mass fractions: 0 below means "up to", 1 above means "from".
struct AlloyElement {
    Element* element = nullptr;
    double minConcentration = 0;
    double maxConcentration = 0;

    // What a grade may have of it beside others. "From 0.15 % on" does not mean that all of it may be sulphur.
    double MaximumOfTrace() const {
        return minConcentration > 0 && maxConcentration == 1 ? minConcentration : maxConcentration;
    }
};

struct Alloy : TStoredRow {
    std::string name;
    std::string description;
    std::vector<AlloyElement> elements;

    const AlloyElement* FindElement(int32_t atomicNumber) const;
};

// A published standard with the grades that it lists.
struct Standard : TStoredRow {
    explicit Standard(AlloysDB& db) : alloys(db) {}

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
