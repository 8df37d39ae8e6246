#include "periodic/TableLayout.h"

#include "common/Elements.h"

#include <limits>

namespace {

// Elements that follow each other in one row, up to the first of the next run.
struct TRun {
    int32_t first;
    TTableCell cell;
};

} // namespace

static constexpr TRun RUNS[] = {{1, {1, 1}},   {2, {1, 18}}, {3, {2, 1}},  {5, {2, 13}}, {11, {3, 1}},
                                {13, {3, 13}}, {19, {4, 1}}, {37, {5, 1}}, {55, {6, 1}}, {58, {8, 3}},
                                {72, {6, 4}},  {87, {7, 1}}, {90, {9, 3}}, {104, {7, 4}}};

TTableCell CellOfElement(int32_t number) {
    TTableCell cell;
    for (const TRun& run : RUNS)
        if (run.first <= number)
            cell = {run.cell.row, run.cell.column + number - run.first};
    return cell;
}

// How many steps lead from one cell to the other; 0 or less when it does not lie in that direction.
static int StepsBetween(TTableCell from, TTableCell to, ETableDirection direction) {
    const bool isVertical = direction == ETableDirection::Up || direction == ETableDirection::Down;
    if (isVertical ? from.column != to.column : from.row != to.row)
        return 0;
    const int steps = isVertical ? to.row - from.row : to.column - from.column;
    return direction == ETableDirection::Down || direction == ETableDirection::Right ? steps : -steps;
}

int32_t NeighbourOfElement(int32_t number, ETableDirection direction) {
    const TTableCell from = CellOfElement(number);
    int32_t nearest = number;
    int fewestSteps = std::numeric_limits<int>::max();
    for (int32_t other = 1; other <= ELEMENT_COUNT; ++other) {
        const int steps = StepsBetween(from, CellOfElement(other), direction);
        if (steps > 0 && steps < fewestSteps) {
            fewestSteps = steps;
            nearest = other;
        }
    }
    return nearest;
}
