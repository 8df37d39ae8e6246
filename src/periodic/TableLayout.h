#pragma once

#include <cstdint>

// Where the elements 1 to ELEMENT_COUNT stand in the periodic table. Rows and columns count from 1: the seven periods
// in 18 columns, and below them a row each for the lanthanides and the actinides.

constexpr int TABLE_PERIODS = 7;
constexpr int TABLE_COLUMNS = 18;

struct TTableCell {
    int row = 0;
    int column = 0;
};

TTableCell CellOfElement(int32_t number);

enum class ETableDirection { Left, Right, Up, Down };

// The nearest element in that direction, across gaps; the element itself when there is none.
int32_t NeighbourOfElement(int32_t number, ETableDirection direction);
