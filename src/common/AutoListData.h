#pragma once

#include <algorithm>
#include <numeric>
#include <string>
#include <vector>

// The rows of a sortable list, kept by the list's owner in the order in which they are shown.
class CAutoListViewData {
  public:
    virtual ~CAutoListViewData() = default;

    virtual int GetItemCount() const = 0;
    virtual std::string GetItemText(int item, int column) const = 0;
    // Orders the rows by a column, upwards for 1 and downwards for -1, and tells for each place which row came there:
    // SortRows does both.
    virtual std::vector<int> Sort(int column, int order) = 0;
};

// Orders the rows of a list. `compare` gives less than 0 when its first row stands above the second; equal rows keep
// their order.
template<class TRow, class TCompare>
std::vector<int> SortRows(std::vector<TRow>& rows, int order, TCompare compare) {
    std::vector<int> from(rows.size());
    std::iota(from.begin(), from.end(), 0);
    std::stable_sort(from.begin(), from.end(), [&](int a, int b) {
        return order > 0 ? compare(rows[a], rows[b]) < 0 : compare(rows[b], rows[a]) < 0;
    });
    std::vector<TRow> sorted;
    sorted.reserve(rows.size());
    for (const int row : from)
        sorted.push_back(std::move(rows[row]));
    rows = std::move(sorted);
    return from;
}
