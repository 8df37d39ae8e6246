#pragma once

#include <QImage>

#include <optional>
#include <string>
#include <string_view>

// Pictures, and the bytes of whole picture files in memory.

// The picture as a file of the format "jpg", "bmp" or "png". The quality, 0 to 100, counts for "jpg". None for a null
// picture.
std::optional<std::string> EncodeImage(const QImage& image, const char* format, int quality = -1);
// A picture file in another format. None when the bytes are no picture.
std::optional<std::string> ConvertImageEncoding(std::string_view file, const char* format);

enum class EImageFit {
    Inside, // the whole picture, with black beside it
    Fill,   // what reaches over the box is cut
};

// The picture in a box of this size, in its middle; without a size, as it is. Null when the bytes are no picture.
QImage ImageFromFile(std::string_view file, QSize box = {}, EImageFit fit = EImageFit::Inside);
