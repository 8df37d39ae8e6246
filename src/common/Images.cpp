#include "common/Images.h"

#include "common/Numbers.h"

#include <QBuffer>
#include <QPainter>

#include <algorithm>

static QImage Decode(std::string_view file) {
    return QImage::fromData(reinterpret_cast<const uchar*>(file.data()), static_cast<int>(file.size()));
}

std::optional<std::string> EncodeImage(const QImage& image, const char* format, int quality) {
    QBuffer encoded;
    if (image.isNull() || !encoded.open(QBuffer::WriteOnly) || !image.save(&encoded, format, quality))
        return {};
    return encoded.data().toStdString();
}

std::optional<std::string> ConvertImageEncoding(std::string_view file, const char* format) {
    return EncodeImage(Decode(file), format);
}

QImage ImageFromFile(std::string_view file, QSize box, EImageFit fit) {
    const QImage image = Decode(file);
    if (image.isNull() || box.isEmpty())
        return image;
    const double across = static_cast<double>(box.width()) / image.width();
    const double down = static_cast<double>(box.height()) / image.height();
    const double scale = fit == EImageFit::Inside ? std::min(across, down) : std::max(across, down);
    // Only what shows is scaled: all of a long, thin picture could take gigabytes.
    QRectF shown({}, QSizeF(box) / scale);
    shown.moveCenter(QRectF(image.rect()).center());
    const QRect part = shown.toAlignedRect() & image.rect();
    const QPoint corner(RoundToNearestInt((part.x() - shown.x()) * scale),
                        RoundToNearestInt((part.y() - shown.y()) * scale));
    const QSize partSize(RoundToNearestInt(part.width() * scale), RoundToNearestInt(part.height() * scale));

    QImage result(box, QImage::Format_RGB32);
    result.fill(Qt::black);
    QPainter(&result).drawImage(corner,
                                image.copy(part).scaled(partSize, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
    return result;
}
