#pragma once

#include <QImage>

// The whole picture at another size, smoothed.
QImage ScaleBitmap(const QImage& image, int width, int height);
