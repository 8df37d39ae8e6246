#pragma once

#include <QImage>

#include <optional>
#include <string>
#include <string_view>

// Pictures, and the bytes of whole picture files in memory.

// A part of a picture, and the size that it gets.
struct TImageCrop {
    QRect source;
    QSize size;
};

// Encodes a picture file as "jpg", "bmp" or "png". The quality, 0 to 100, counts for "jpg". None when the bytes are no
// picture.
std::optional<std::string> ConvertImageEncoding(std::string_view file, const char* format,
                                                const std::optional<TImageCrop>& crop = {}, int quality = -1);

enum class EImageFit {
    Inside, // the whole picture, with black beside it
    Fill,   // what reaches over the box is cut
};

// The picture in a box of this size, in its middle; without a size, as it is. Null when the bytes are no picture.
QImage ImageFromFile(std::string_view file, QSize box = {}, EImageFit fit = EImageFit::Inside);

// The whole picture at another size, smoothed.
QImage ScaleBitmap(const QImage& image, int width, int height);
