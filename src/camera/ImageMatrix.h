#pragma once

#include <QPointF>
#include <QRect>

#include <optional>
#include <span>
#include <vector>

// An upright ellipse, in pixels.
struct TSpotEllipse {
    QPointF centre;
    double halfWidth = 0;
    double halfHeight = 0;
};

// One number for each pixel of a picture. A mask has only 0 and 1.
class CImageMatrix {
  public:
    CImageMatrix() = default;
    explicit CImageMatrix(QSize size); // of zeros

    QSize Size() const { return m_size; }
    std::span<double> Row(int y) { return std::span(m_values).subspan(Index(0, y), m_size.width()); }
    std::span<const double> Row(int y) const { return std::span(m_values).subspan(Index(0, y), m_size.width()); }
    // Beyond the edge the nearest element counts. Not for an empty matrix.
    double At(int x, int y) const;
    std::pair<double, double> MinMax() const; // both 0 when it is empty

    // Element by element; nothing when the sizes differ.
    void Add(const CImageMatrix& other);
    void Multiply(const CImageMatrix& other);
    void Negate();

    // These make a mask: 1 from the threshold on, or within the band with its ends.
    void Threshold(double threshold);
    void BandThreshold(double lowest, double highest);
    void ClearOutside(const QRect& kept);

    // Over squares of 2 x radius + 1 elements. The second is for masks and leaves zeros within the radius of the edge.
    void MedianFilter(int radius);
    void MajorityFilter(int radius);

    // With the elements as weights; none when they add up to 0. A filled ellipse gives itself.
    std::optional<QPointF> Centroid() const;
    std::optional<TSpotEllipse> Moments() const;

  private:
    size_t Index(int x, int y) const { return static_cast<size_t>(y) * m_size.width() + x; }

    QSize m_size{0, 0};
    std::vector<double> m_values;
};
