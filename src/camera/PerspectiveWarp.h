#pragma once

#include "profile/HardwareProfile.h"

#include <QImage>

#include <vector>

// A camera that looks at the sample at an angle sees a square as some quadrilateral. The warp makes it a square again.
// Coordinates are pixels, with y growing downwards.

// The same warp for a picture of another size; none when it is not valid.
std::optional<TCameraWarp> RescaleCameraWarp(const TCameraWarp& warp, QSize size);

// Takes a pixel (X, Y, 1) of the rectified picture to the camera's own. The coefficients are scaled so that no sum for
// a pixel within the picture exceeds 2^29.
using TProjectiveMapping = std::array<std::array<int32_t, 3>, 3>;

// For a picture of this size. None for a warp that is not valid, three corners in a line or an empty rectangle.
std::optional<TProjectiveMapping> ComputeProjectiveMapping(const TCameraWarp& warp, QSize size);

// From the camera's picture into the rectified one, and back. None for a point of the horizon.
std::optional<QPointF> MapPointThroughWarp(const TProjectiveMapping& mapping, QPointF point);
std::optional<QPointF> MapPointBackThroughWarp(const TProjectiveMapping& mapping, QPointF point);

// Rectifies pictures of one size in QImage::Format_RGB888, through a table that is made once.
class CPerspectiveRemapper {
  public:
    CPerspectiveRemapper(const TProjectiveMapping& mapping, const QImage& sample);

    // What lies outside the camera's picture is black. Null for a picture of another layout than the sample's.
    QImage Remap(const QImage& source) const;

  private:
    QSize m_size;
    qsizetype m_bytesPerRow;
    std::vector<int32_t> m_offsets; // of the source of each pixel, in bytes; -1: outside
};
