#pragma once

#include "camera/CalibrationArchive.h"
#include "camera/GeometryRig.h"

#include <variant>

// The camera's scale, from a printed circle of known diameter: light on dark, or dark on light.

struct TCameraScaleResult {
    QSizeF circle;       // pixels
    double diameter = 0; // mm
    CImageData picture;  // with the circle as it was found
    THardwareProfile profile;
};

// The calibrated profile also takes over the orientation in which the camera's window shows the picture.
std::variant<TCameraScaleResult, TGeometryFailure> MeasureCameraScale(CLiveCamera& camera, double diameter,
                                                                      const THardwareProfile& profile);

TArchiveFiles MakeArchiveFiles(const TCameraScaleResult& result);
