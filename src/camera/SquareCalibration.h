#pragma once

#include "camera/CalibrationArchive.h"

#include <QImage>
#include <QPolygon>

// The camera's perspective, from a square of known side with a coloured mark at each corner.

struct TSquareSettings {
    double side = 0; // mm
    double zoom = 1; // 1: the square's longest side keeps its length
};

struct TSquareSnapshot {
    QImage picture;   // as the sensor gives it
    QPolygon corners; // that become left top, right top, right bottom and left bottom
};

// The marks are orange-red, yellow-green, blue and magenta, unless the settings say otherwise. When one is missing,
// or they are not looked for, the corners are those of a square in the middle.
QPolygon LocateSquareCorners(const QImage& picture, const CSettings& settings);

struct TSquareRectification {
    double zoom = 0;
    QImage picture; // with a grid
    // With the warp, the view's size, and the spots where they were on the sample.
    THardwareProfile profile;
};

// None when the corners make no quadrilateral.
std::optional<TSquareRectification> RectifySquare(const TSquareSnapshot& snapshot, const TSquareSettings& settings,
                                                  const THardwareProfile& profile);

TArchiveFiles MakeArchiveFiles(const TSquareSnapshot& snapshot, const TSquareRectification& rectification);
