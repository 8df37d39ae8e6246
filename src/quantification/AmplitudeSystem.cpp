#include "quantification/AmplitudeSystem.h"

#include <algorithm>
#include <cmath>
#include <numeric>

// Smaller pivots make a system singular; its entries are of the order 0.05.
constexpr double LEAST_PIVOT = 1e-8;

void CAmplitudeSystem::Reset(int size) {
    m_size = size;
    m_active.resize(size);
    std::iota(m_active.begin(), m_active.end(), 0);
    m_matrix.assign(static_cast<size_t>(size) * size, 0);
    m_rightSide.assign(size, 0);
    m_solution.assign(size, 0);
    m_isInverted = false;
}

// With A⁻¹ known, the system without unknown k has the solution x - A⁻¹[k]·x[k] / A⁻¹[k][k]; its inverse loses the same
// multiples of row k.
void CAmplitudeSystem::Remove(int unknown) {
    m_active.erase(std::find(m_active.begin(), m_active.end(), unknown));
    if (!m_isInverted)
        return;
    double* const removed = &m_inverse[Place(unknown, 0)];
    const double pivot = removed[unknown];
    if (!(pivot > 0)) {
        m_isInverted = false;
        return;
    }
    for (const int row : m_active) {
        double* const values = &m_inverse[Place(row, 0)];
        const double factor = values[unknown] / pivot;
        for (int column = 0; column < m_size; ++column)
            values[column] -= factor * removed[column];
        values[unknown] = 0;
        m_solution[row] -= factor * m_solution[unknown];
    }
    m_solution[unknown] = 0;
}

std::span<const double> CAmplitudeSystem::Solve() {
    if (m_isInverted)
        return m_solution;
    std::fill(m_solution.begin(), m_solution.end(), 0);
    m_isInverted = Invert();
    if (!m_isInverted) {
        SolveByRotations();
        return m_solution;
    }
    for (const int row : m_active)
        for (const int column : m_active)
            m_solution[row] += m_inverse[Place(row, column)] * m_rightSide[column];
    return m_solution;
}

// Gauss-Jordan in place, with the largest pivot of each column; false for a singular matrix.
bool CAmplitudeSystem::Invert() {
    const int n = static_cast<int>(m_active.size());
    m_work.clear();
    for (const int row : m_active)
        for (const int column : m_active)
            m_work.push_back(m_matrix[Place(row, column)]);
    const auto rowAt = [this, n](int row) { return m_work.begin() + static_cast<ptrdiff_t>(row) * n; };

    std::vector<int> swapped(n);
    for (int i = 0; i < n; ++i) {
        int pivotRow = i;
        for (int row = i + 1; row < n; ++row)
            if (std::abs(rowAt(row)[i]) > std::abs(rowAt(pivotRow)[i]))
                pivotRow = row;
        const double pivot = rowAt(pivotRow)[i];
        if (!(std::abs(pivot) >= LEAST_PIVOT))
            return false;
        swapped[i] = pivotRow;
        if (pivotRow != i)
            std::swap_ranges(rowAt(i), rowAt(i) + n, rowAt(pivotRow));

        double* const source = &*rowAt(i);
        source[i] = 1;
        for (int column = 0; column < n; ++column)
            source[column] /= pivot;
        for (int row = 0; row < n; ++row) {
            double* const target = &*rowAt(row);
            const double factor = target[i];
            if (row == i || factor == 0)
                continue;
            target[i] = 0;
            for (int column = 0; column < n; ++column)
                target[column] -= factor * source[column];
        }
    }
    for (int i = n - 1; i >= 0; --i)
        if (swapped[i] != i)
            for (int row = 0; row < n; ++row)
                std::swap(rowAt(row)[i], rowAt(row)[swapped[i]]);

    m_inverse.assign(m_matrix.size(), 0);
    for (int row = 0; row < n; ++row)
        for (int column = 0; column < n; ++column)
            m_inverse[Place(m_active[row], m_active[column])] = rowAt(row)[column];
    return true;
}

// An unknown whose diagonal ends up 0 gets the value 0.
void CAmplitudeSystem::SolveByRotations() {
    const int n = static_cast<int>(m_active.size());
    const int width = n + 1; // each row with its right side
    m_work.clear();
    for (const int row : m_active) {
        for (const int column : m_active)
            m_work.push_back(m_matrix[Place(row, column)]);
        m_work.push_back(m_rightSide[row]);
    }
    const auto at = [this, width](int row, int column) -> double& {
        return m_work[static_cast<size_t>(row) * width + column];
    };

    for (int i = 0; i < n - 1; ++i) {
        for (int j = i + 1; j < n; ++j) {
            const double length = std::hypot(at(i, i), at(j, i));
            if (length == 0)
                continue;
            const double cosine = at(i, i) / length;
            const double sine = at(j, i) / length;
            for (int column = 0; column < width; ++column) {
                const double upper = at(i, column);
                const double lower = at(j, column);
                at(i, column) = cosine * upper + sine * lower;
                at(j, column) = cosine * lower - sine * upper;
            }
        }
    }
    for (int i = n - 1; i >= 0; --i) {
        double rest = at(i, n);
        for (int column = i + 1; column < n; ++column)
            rest -= at(i, column) * m_solution[m_active[column]];
        m_solution[m_active[i]] = at(i, i) != 0 ? rest / at(i, i) : 0;
    }
}
