#pragma once

#include <cstdint>
#include <span>
#include <vector>

// The normal equations of an amplitude fit: a symmetric system from which unknowns are taken out one by one, until all
// that are left have believable values. Taking one out of a solved system costs a pass over the matrix, no new
// solution.
class CAmplitudeSystem {
  public:
    // Starts anew with so many unknowns and all coefficients 0. Memory is kept.
    void Reset(int size);

    double& At(int row, int column) { return m_matrix[Place(row, column)]; }
    double& RightSide(int row) { return m_rightSide[row]; }

    // The unknowns that are left, in their first order.
    std::span<const int> Active() const { return m_active; }
    void Remove(int unknown);

    // By unknown; 0 for those taken out. A singular system has a solution too, often with huge values of both signs.
    std::span<const double> Solve();

  private:
    size_t Place(int row, int column) const { return static_cast<size_t>(row) * m_size + column; }
    bool Invert();
    void SolveByRotations();

    int m_size = 0;
    std::vector<int> m_active;
    std::vector<double> m_matrix;
    std::vector<double> m_rightSide;
    std::vector<double> m_solution;

    bool m_isInverted = false;
    std::vector<double> m_inverse; // of the active part; 0 elsewhere
    std::vector<double> m_work;
};
