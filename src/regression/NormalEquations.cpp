#include "regression/NormalEquations.h"

#include <algorithm>
#include <cmath>

CNormalEquations::CNormalEquations(size_t mostUnknowns)
    : m_size(mostUnknowns), m_a(m_size * m_size), m_lower(m_a), m_upper(m_a), m_v(m_size), m_y(m_size) {}

void CNormalEquations::SetEquation(std::span<const double> row, double rightSide) {
    const size_t n = row.size() - 1;
    std::copy(row.begin(), row.end(), &m_a[At(n, 0)]);
    m_v[n] = rightSide;
    m_factorised = std::min(m_factorised, n);
}

static double Dot(const double* a, const double* b, size_t count) {
    double sum = 0;
    for (size_t k = 0; k < count; k++)
        sum += a[k] * b[k];
    return sum;
}

// Row n of L, column n of U and entry n of the forward solution depend on the first n + 1 equations only.
bool CNormalEquations::Factorise(size_t n) {
    double* lower = &m_lower[At(n, 0)];
    double* upper = &m_upper[At(n, 0)];
    for (size_t i = 0; i < n; i++) {
        upper[i] = m_a[At(n, i)] - Dot(upper, &m_lower[At(i, 0)], i);
        lower[i] = (m_a[At(n, i)] - Dot(&m_upper[At(i, 0)], lower, i)) / m_upper[At(i, i)];
    }
    upper[n] = m_a[At(n, n)] - Dot(upper, lower, n);
    if (!(std::abs(upper[n]) >= SMALLEST_PIVOT))
        return false;
    m_y[n] = (m_v[n] - Dot(upper, m_y.data(), n)) / upper[n];
    return true;
}

bool CNormalEquations::SolveNormalEquations(std::span<double> solution) {
    const size_t count = solution.size();
    for (; m_factorised < count; m_factorised++)
        if (!Factorise(m_factorised))
            return false;
    for (size_t i = count; i-- > 0;) {
        double sum = 0;
        for (size_t k = i + 1; k < count; k++)
            sum += m_lower[At(k, i)] * solution[k];
        solution[i] = m_y[i] - sum;
    }
    return true;
}
