#include "camera/PerspectiveWarp.h"

#include "common/Numbers.h"
#include "profile/ProfileAccess.h"

#include <algorithm>
#include <cmath>

constexpr int BYTES_PER_PIXEL = 3;
constexpr int32_t OUTSIDE = -1;

using TMatrix = std::array<std::array<double, 3>, 3>;

std::optional<TCameraWarp> RescaleCameraWarp(const TCameraWarp& warp, QSize size) {
    if (!IsCameraWarpValid(warp))
        return std::nullopt;
    TCameraWarp scaled = warp;
    for (TWarpPoint* point : {&scaled.src1, &scaled.src2, &scaled.src3, &scaled.src4, &scaled.dst1, &scaled.dst2}) {
        point->X = static_cast<int32_t>(int64_t{size.width()} * point->X / warp.dstW);
        point->Y = static_cast<int32_t>(int64_t{size.height()} * point->Y / warp.dstH);
    }
    scaled.dstW = size.width();
    scaled.dstH = size.height();
    return scaled;
}

// Twice the area of a triangle, with a sign.
static double Spanned(QPointF a, QPointF b, QPointF c) {
    return (a.x() - b.x()) * (c.y() - b.y()) - (a.y() - b.y()) * (c.x() - b.x());
}

static TProjectiveMapping ToFixedPoint(const TMatrix& matrix, QSize size) {
    constexpr double LARGEST_SUM = (1 << 29) - 0.25;
    double bound = 0;
    for (const auto& [x, y, constant] : matrix)
        bound = std::max(bound, std::abs(x) * size.width() + std::abs(y) * size.height() + std::abs(constant));
    TProjectiveMapping mapping;
    for (size_t row = 0; row < matrix.size(); ++row)
        std::ranges::transform(matrix[row], mapping[row].begin(),
                               [&](double value) { return RoundToNearestInt(value * (LARGEST_SUM / bound)); });
    return mapping;
}

std::optional<TProjectiveMapping> ComputeProjectiveMapping(const TCameraWarp& warp, QSize size) {
    const std::optional<TCameraWarp> scaled = RescaleCameraWarp(warp, size);
    if (!scaled)
        return std::nullopt;
    const auto pointOf = [](TWarpPoint point) { return QPointF(point.X, point.Y); };
    const QPointF p1 = pointOf(scaled->src1), p2 = pointOf(scaled->src2);
    const QPointF p3 = pointOf(scaled->src3), p4 = pointOf(scaled->src4);
    const QRectF target(pointOf(scaled->dst1), pointOf(scaled->dst2));
    const double determinant = Spanned(p2, p3, p4);
    // All of these are whole numbers.
    if (determinant == 0 || Spanned(p3, p4, p1) == 0 || Spanned(p4, p1, p2) == 0 || Spanned(p1, p2, p3) == 0 ||
        target.width() == 0 || target.height() == 0)
        return std::nullopt;

    // The unit square to the corners.
    const double g = Spanned(p1 - p2 + p3 - p4, {}, p4 - p3) / determinant;
    const double h = Spanned(p2 - p3, {}, p1 - p2 + p3 - p4) / determinant;
    const QPointF across = p2 - p1 + g * p2;
    const QPointF down = p4 - p1 + h * p4;
    TMatrix matrix{{{across.x(), down.x(), p1.x()}, {across.y(), down.y(), p1.y()}, {g, h, 1}}};
    // The rectangle to the unit square before that.
    for (auto& [x, y, constant] : matrix) {
        x /= target.width();
        y /= target.height();
        constant -= x * target.left() + y * target.top();
    }
    return ToFixedPoint(matrix, size);
}

static std::optional<QPointF> Project(const auto& matrix, QPointF point) {
    const auto sum = [&](int row) { return matrix[row][0] * point.x() + matrix[row][1] * point.y() + matrix[row][2]; };
    return sum(2) != 0 ? std::optional(QPointF(sum(0), sum(1)) / sum(2)) : std::nullopt;
}

std::optional<QPointF> MapPointBackThroughWarp(const TProjectiveMapping& mapping, QPointF point) {
    return Project(mapping, point);
}

std::optional<QPointF> MapPointThroughWarp(const TProjectiveMapping& mapping, QPointF point) {
    // A factor makes no difference to a projection, so the adjugate serves as the inverse.
    const auto at = [&](int row, int column) { return static_cast<double>(mapping[row % 3][column % 3]); };
    TMatrix adjugate;
    for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 3; ++j)
            adjugate[j][i] = at(i + 1, j + 1) * at(i + 2, j + 2) - at(i + 1, j + 2) * at(i + 2, j + 1);
    }
    return Project(adjugate, point);
}

CPerspectiveRemapper::CPerspectiveRemapper(const TProjectiveMapping& mapping, const QImage& sample)
    : m_size(sample.size()), m_bytesPerRow(sample.bytesPerLine()) {
    const int width = m_size.width();
    const int height = m_size.height();
    m_offsets.reserve(static_cast<size_t>(width) * height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const auto sum = [&](int row) { return mapping[row][0] * x + mapping[row][1] * y + mapping[row][2]; };
            const int32_t divisor = sum(2);
            const int32_t sourceX = divisor != 0 ? sum(0) / divisor : OUTSIDE;
            const int32_t sourceY = divisor != 0 ? sum(1) / divisor : OUTSIDE;
            const bool isInside = sourceX >= 0 && sourceX < width && sourceY >= 0 && sourceY < height;
            m_offsets.push_back(isInside ? static_cast<int32_t>(sourceY * m_bytesPerRow) + sourceX * BYTES_PER_PIXEL
                                         : OUTSIDE);
        }
    }
}

QImage CPerspectiveRemapper::Remap(const QImage& source) const {
    if (source.size() != m_size || source.bytesPerLine() != m_bytesPerRow || source.format() != QImage::Format_RGB888)
        return {};
    QImage result(m_size, QImage::Format_RGB32); // which Qt draws without converting it
    const uchar* pixels = source.constBits();
    auto* pixel = reinterpret_cast<QRgb*>(result.bits());
    for (const int32_t offset : m_offsets)
        *pixel++ = offset != OUTSIDE ? qRgb(pixels[offset], pixels[offset + 1], pixels[offset + 2]) : qRgb(0, 0, 0);
    return result;
}
