#include "camera/ImageMatrix.h"

#include <algorithm>
#include <cmath>
#include <functional>

CImageMatrix::CImageMatrix(QSize size) : m_size(size), m_values(Index(0, size.height())) {}

double CImageMatrix::At(int x, int y) const {
    return m_values[Index(std::clamp(x, 0, m_size.width() - 1), std::clamp(y, 0, m_size.height() - 1))];
}

std::pair<double, double> CImageMatrix::MinMax() const {
    if (m_values.empty())
        return {0, 0};
    const auto [lowest, highest] = std::ranges::minmax(m_values);
    return {lowest, highest};
}

void CImageMatrix::Add(const CImageMatrix& other) {
    if (other.m_size == m_size)
        std::ranges::transform(m_values, other.m_values, m_values.begin(), std::plus());
}

void CImageMatrix::Multiply(const CImageMatrix& other) {
    if (other.m_size == m_size)
        std::ranges::transform(m_values, other.m_values, m_values.begin(), std::multiplies());
}

void CImageMatrix::Negate() {
    for (double& value : m_values)
        value = -value;
}

void CImageMatrix::Threshold(double threshold) {
    BandThreshold(threshold, INFINITY);
}

void CImageMatrix::BandThreshold(double lowest, double highest) {
    for (double& value : m_values)
        value = value >= lowest && value <= highest;
}

void CImageMatrix::ClearOutside(const QRect& kept) {
    for (int y = 0; y < m_size.height(); ++y) {
        for (int x = 0; x < m_size.width(); ++x) {
            if (x < kept.left() || x > kept.right() || y < kept.top() || y > kept.bottom())
                m_values[Index(x, y)] = 0;
        }
    }
}

// The median of a window is near that of the one before. Counting what lies below and above that value tells on which
// side it is and how far, so that only a few values of that side are left to be ordered.
static double MedianNear(std::span<const double> window, double guess, double* below, double* above) {
    size_t belowCount = 0;
    size_t aboveCount = 0;
    for (const double value : window) {
        below[belowCount] = above[aboveCount] = value;
        belowCount += value < guess;
        aboveCount += value > guess;
    }
    const size_t half = window.size() / 2;
    if (belowCount > half) {
        std::nth_element(below, below + half, below + belowCount);
        return below[half];
    }
    if (aboveCount > half) {
        double* median = above + aboveCount - half - 1;
        std::nth_element(above, median, above + aboveCount);
        return *median;
    }
    return guess;
}

void CImageMatrix::MedianFilter(int radius) {
    const int side = 2 * radius + 1;
    const size_t count = static_cast<size_t>(side) * side;
    const CImageMatrix source = *this;
    // The columns of the rows around one row, one after the other: each window is a piece of it.
    std::vector<double> band(static_cast<size_t>(m_size.width() + 2 * radius) * side);
    std::vector<double> below(count);
    std::vector<double> above(count);
    double median = 0;
    for (int y = 0; y < m_size.height(); ++y) {
        auto value = band.begin();
        for (int x = -radius; x < m_size.width() + radius; ++x) {
            for (int row = y - radius; row <= y + radius; ++row)
                *value++ = source.At(x, row);
        }
        for (int x = 0; x < m_size.width(); ++x) {
            median = MedianNear({&band[static_cast<size_t>(x) * side], count}, median, below.data(), above.data());
            m_values[Index(x, y)] = median;
        }
    }
}

void CImageMatrix::MajorityFilter(int radius) {
    // How many ones lie left of and above each corner between the elements.
    CImageMatrix ones(m_size + QSize(1, 1));
    for (int y = 0; y < m_size.height(); ++y) {
        double inRow = 0;
        for (int x = 0; x < m_size.width(); ++x) {
            inRow += m_values[Index(x, y)] != 0;
            ones.m_values[ones.Index(x + 1, y + 1)] = ones.m_values[ones.Index(x + 1, y)] + inRow;
        }
    }
    std::ranges::fill(m_values, 0);
    const double half = std::pow(2.0 * radius + 1, 2) / 2;
    for (int y = radius; y < m_size.height() - radius; ++y) {
        const std::span<const double> top = ones.Row(y - radius);
        const std::span<const double> bottom = ones.Row(y + radius + 1);
        for (int x = radius; x < m_size.width() - radius; ++x)
            m_values[Index(x, y)] =
                bottom[x + radius + 1] - bottom[x - radius] - top[x + radius + 1] + top[x - radius] > half;
    }
}

// The weighted mean of a function of the place.
static std::optional<QPointF> MeanOf(const CImageMatrix& weights, const auto& function) {
    double total = 0;
    QPointF sum;
    for (int y = 0; y < weights.Size().height(); ++y) {
        const std::span<const double> row = weights.Row(y);
        for (size_t x = 0; x < row.size(); ++x) {
            total += row[x];
            sum += row[x] * function(QPointF(x, y));
        }
    }
    return total != 0 ? std::optional(sum / total) : std::nullopt;
}

std::optional<QPointF> CImageMatrix::Centroid() const {
    return MeanOf(*this, std::identity());
}

std::optional<TSpotEllipse> CImageMatrix::Moments() const {
    const std::optional<QPointF> centre = Centroid();
    if (!centre)
        return std::nullopt;
    const QPointF variance = *MeanOf(*this, [&](QPointF place) {
        const QPointF away = place - *centre;
        return QPointF(away.x() * away.x(), away.y() * away.y());
    });
    return TSpotEllipse{*centre, 2 * std::sqrt(variance.x()), 2 * std::sqrt(variance.y())};
}
