#pragma once

#include <algorithm>
#include <cstdint>

// By which column a list of a report is sorted.
struct TSortMode {
    int column = 0;
    bool ascending = true;
    bool operator==(const TSortMode&) const = default;

    // After a click on a column's header.
    TSortMode Clicked(int clicked) const { return {clicked, clicked != column || !ascending}; }

    // Settings hold the column in the low 16 bits, and 1 above them for ascending.
    int32_t Stored() const { return (ascending ? ASCENDING : 0) | column; }
    static TSortMode FromStored(int32_t stored) { return {stored & (ASCENDING - 1), stored >= ASCENDING}; }

    // Rows with equal keys keep their order.
    template<class TRows, class TKey>
    void Sort(TRows&& rows, TKey key) const {
        if (ascending)
            std::ranges::stable_sort(rows, std::ranges::less(), key);
        else
            std::ranges::stable_sort(rows, std::ranges::greater(), key);
    }

  private:
    static constexpr int32_t ASCENDING = 0x10000;
};
