#include "camera/PictureAnalysis.h"

#include "camera/Ids.h"
#include "common/Images.h"
#include "platform/Resources.h"
#include "platform/Text.h"

#include <QPainter>

#include <algorithm>
#include <cmath>

constexpr int BRIGHTEST = 255;
constexpr int CHANNELS = 3;

// Calls visit(x, y, red, green, blue).
static void ForEachPixel(const QImage& picture, const auto& visit) {
    const QImage rgb = picture.convertToFormat(QImage::Format_RGB888);
    const int width = rgb.width();
    for (int y = 0; y < rgb.height(); ++y) {
        const uchar* pixel = rgb.constScanLine(y);
        for (int x = 0; x < width; ++x, pixel += CHANNELS)
            visit(x, y, pixel[0], pixel[1], pixel[2]);
    }
}

CImageMatrix ToGray(const QImage& picture) {
    CImageMatrix gray(picture.size());
    ForEachPixel(picture, [&](int x, int y, int red, int green, int blue) {
        gray.Row(y)[x] = static_cast<double>(red + green + blue) / CHANNELS;
    });
    return gray;
}

THsvMatrices ToHsv(const QImage& picture) {
    const CImageMatrix zeros(picture.size());
    THsvMatrices hsv{zeros, zeros, zeros};
    ForEachPixel(picture, [&](int x, int y, int red, int green, int blue) {
        const int highest = std::max({red, green, blue});
        const double span = highest - std::min({red, green, blue});
        hsv.value.Row(y)[x] = 100.0 * highest / BRIGHTEST;
        if (span == 0)
            return;
        const double hue = highest == red     ? (green - blue) / span * 60 + 360
                           : highest == green ? (blue - red) / span * 60 + 120
                                              : (red - green) / span * 60 + 240;
        hsv.hue.Row(y)[x] = std::fmod(hue, 360);
        hsv.saturation.Row(y)[x] = span / highest * 100;
    });
    return hsv;
}

QImage Levels(const QImage& picture, int lowest, int highest) {
    QImage result = picture.convertToFormat(QImage::Format_RGB888);
    for (int y = 0; y < result.height(); ++y) {
        for (uchar& value : std::span(result.scanLine(y), result.width() * CHANNELS))
            value = (std::clamp<int>(value, lowest, highest) - lowest) * BRIGHTEST / (highest - lowest);
    }
    return result;
}

QImage FromMatrix(const CImageMatrix& matrix) {
    const auto [lowest, highest] = matrix.MinMax();
    const double scale = highest > lowest ? BRIGHTEST / (highest - lowest) : 1;
    QImage picture(matrix.Size(), QImage::Format_Grayscale8);
    for (int y = 0; y < picture.height(); ++y)
        std::ranges::transform(matrix.Row(y), picture.scanLine(y),
                               [&, lowest = lowest](double value) { return std::lround((value - lowest) * scale); });
    return picture;
}

// Of the pixels within the ellipse: the empty ones for each filled one.
static double EmptyRatio(const CImageMatrix& mask, const TSpotEllipse& ellipse) {
    double empty = 0;
    double filled = 0;
    for (int y = 0; y < mask.Size().height(); ++y) {
        const double down = (y - ellipse.centre.y()) / ellipse.halfHeight;
        const std::span<const double> row = mask.Row(y);
        for (size_t x = 0; x < row.size() && down * down <= 1; ++x) {
            const double across = (x - ellipse.centre.x()) / ellipse.halfWidth;
            if (across * across + down * down <= 1)
                ++(row[x] != 0 ? filled : empty);
        }
    }
    return empty == 0 ? 0 : empty / filled;
}

TSpotDetection DetectSpotEllipse(CImageMatrix gray, const TSpotSearch& search) {
    constexpr int MEDIAN_RADIUS = 3;
    constexpr double LARGEST_EMPTY_RATIO = 0.1;
    gray.MedianFilter(MEDIAN_RADIUS);
    const auto [darkest, brightest] = gray.MinMax();
    // An even picture has nothing in it, not everything.
    gray.Threshold(brightest > darkest ? darkest + (brightest - darkest) * search.edgeFraction : INFINITY);
    const QSizeF near = QSizeF(gray.Size()) * search.marginFraction;
    const QSizeF far = QSizeF(gray.Size()) * (1 - search.marginFraction);
    gray.ClearOutside(QRectF(QPointF(near.width(), near.height()), QPointF(far.width(), far.height())).toAlignedRect());

    const TSpotEllipse ellipse = gray.Moments().value_or(TSpotEllipse());
    int problem = 0;
    if (ellipse.halfWidth == 0 || ellipse.halfHeight == 0)
        problem = IDS_SPOT_NOT_FOUND;
    else if (ellipse.halfWidth > far.width() / 2 || ellipse.halfHeight > far.height() / 2)
        problem = IDS_SPOT_TOO_LARGE;
    else if (EmptyRatio(gray, ellipse) > LARGEST_EMPTY_RATIO)
        problem = IDS_SPOT_NOT_FILLED;
    return {problem, ellipse, std::move(gray)};
}

TGeometryFailure DescribeDetection(const TSpotDetection& detection) {
    return {SafeFormat(LoadText(IDS_PICTURE_NOT_ANALYSED), LoadText(detection.problem)),
            WithEllipse(FromMatrix(detection.mask), detection.ellipse, 2)};
}

QImage WithEllipse(const QImage& picture, const TSpotEllipse& ellipse, int penWidth) {
    QImage result = picture.convertToFormat(QImage::Format_RGB32);
    QPainter painter(&result);
    painter.setPen(QPen(Qt::red, penWidth));
    painter.drawEllipse(ellipse.centre, ellipse.halfWidth, ellipse.halfHeight);
    return result;
}

CImageData EncodeImageAsJpeg(const QImage& picture, int quality) {
    const std::optional<std::string> file = EncodeImage(picture, "jpg", quality);
    return file ? CImageData{*file, ".jpg", picture.width(), picture.height()} : CImageData{};
}
