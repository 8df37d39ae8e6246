#include "camera/ScaleBitmap.h"

#include <algorithm>
#include <array>
#include <vector>

// The cubic B-spline at `t`. It and the weights made of it are fixed-point numbers with 8 fractional bits.
static int Spline(int t) {
    const auto cube = [](int x) { return x > 0 ? ((x * x) >> 8) * x >> 8 : 0; };
    return ((cube(t + 512) + 6 * cube(t) - 4 * cube(t + 256) - 4 * cube(t - 256)) << 8) / 1536;
}

namespace {

// The four pixels of the source around a pixel of the result, along one side.
struct TSample {
    int center;
    std::array<int, 4> neighbors; // -1: beyond the edge
    std::array<int, 4> weights;
};

} // namespace

static std::vector<TSample> MakeSamples(int from, int to) {
    const int step = static_cast<int>(static_cast<float>(from) / static_cast<float>(to) * 256);
    std::vector<TSample> samples(to);
    for (int i = 0; i < to; i++) {
        const int center = i * step >> 8;
        const int fraction = i * step & 255;
        samples[i].center = center;
        for (int k = 0; k < 4; k++) {
            const int neighbor = center + k - 1;
            samples[i].neighbors[k] = neighbor < from ? neighbor : -1;
            samples[i].weights[k] = Spline(256 * (k - 1) - fraction);
        }
    }
    return samples;
}

QImage ScaleBitmap(const QImage& image, int width, int height) {
    const QSize size(std::max(width, 1), std::max(height, 1));
    if (image.isNull() || size == image.size())
        return image;
    const QImage source = image.convertToFormat(QImage::Format_RGB32);
    QImage result(size, QImage::Format_RGB32);
    const std::vector<TSample> columns = MakeSamples(source.width(), size.width());
    const std::vector<TSample> rows = MakeSamples(source.height(), size.height());
    const auto pixel = [&source](int x, int y) { return reinterpret_cast<const QRgb*>(source.constScanLine(y))[x]; };
    for (int y = 0; y < size.height(); y++) {
        auto* line = reinterpret_cast<QRgb*>(result.scanLine(y));
        for (int x = 0; x < size.width(); x++) {
            const TSample& column = columns[x];
            const TSample& row = rows[y];
            int red = 0;
            int green = 0;
            int blue = 0;
            for (int i = 0; i < 4; i++) {
                for (int j = 0; j < 4; j++) {
                    // The middle pixel stands for those beyond the edge.
                    const bool isInside = column.neighbors[j] >= 0 && row.neighbors[i] >= 0;
                    const QRgb color =
                        isInside ? pixel(column.neighbors[j], row.neighbors[i]) : pixel(column.center, row.center);
                    const int weight = row.weights[i] * column.weights[j] >> 8;
                    red += qRed(color) * weight;
                    green += qGreen(color) * weight;
                    blue += qBlue(color) * weight;
                }
            }
            // A little more than the sum: the weights have lost it to rounding.
            const auto channel = [](int sum) { return std::clamp(sum * 266 >> 16, 0, 255); };
            line[x] = qRgb(channel(red), channel(green), channel(blue));
        }
    }
    return result;
}
