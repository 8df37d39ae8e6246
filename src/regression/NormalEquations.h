#pragma once

#include <cstddef>
#include <span>
#include <vector>

// The normal equations A x = v of a least-squares fit, with a symmetric A.
//
// They are solved by an LU factorisation without pivoting and without scaling. Either would change which systems count
// as singular, and with that the terms that the same standard samples have always been given.
class CNormalEquations {
  public:
    static constexpr double SMALLEST_PIVOT = 1e-11;

    explicit CNormalEquations(size_t mostUnknowns);

    // Sets row and column n of A as far as the diagonal, from n + 1 values, and entry n of v.
    void SetEquation(std::span<const double> row, double rightSide);
    // Solves the first equations for as many unknowns as `solution` has. False when they are singular.
    bool SolveNormalEquations(std::span<double> solution);

  private:
    size_t At(size_t row, size_t column) const { return row * m_size + column; }
    bool Factorise(size_t row);

    size_t m_size;
    size_t m_factorised = 0;     // the leading equations whose factors still hold
    std::vector<double> m_a;     // the lower triangle
    std::vector<double> m_lower; // L
    std::vector<double> m_upper; // U, transposed
    std::vector<double> m_v;
    std::vector<double> m_y; // the forward solution
};
