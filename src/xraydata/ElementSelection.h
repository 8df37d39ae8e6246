#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Sets of elements: atomic numbers, each at most once, in the order in which they were added. LIGHT_BALANCE and
// LOSS_ON_IGNITION may be among them.
using TElementList = std::vector<int32_t>;

// What a stored list holds at most.
constexpr size_t ELEMENT_LIST_LIMIT = 92;

// An element that is there already, or that finds the list full, changes nothing.
void AddElementToList(TElementList& list, int32_t number, size_t limit = ELEMENT_LIST_LIMIT);
bool ElementListContains(std::span<const int32_t> list, int32_t number);

std::string FormatElementList(std::span<const int32_t> list, std::string_view separator = ", ");
// Symbols in any letter case with anything but letters between them: "Fe2O3" is iron and oxygen. None when one is no
// symbol.
std::optional<TElementList> ParseElementList(std::string_view text, size_t limit = ELEMENT_LIST_LIMIT);

// What the user picks in the periodic table, and what else was changed there.
struct TElementSelection {
    std::string text;      // a caption that travels with the list
    TElementList elements; // ascending
    bool selectionChanged = false;
    bool linesEdited = false;
    bool chemistryEdited = false;

    bool IsModified() const { return selectionChanged || linesEdited || chemistryEdited; }
};
