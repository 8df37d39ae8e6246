#pragma once

#include "profile/HardwareProfile.h"

#include <QImage>
#include <QTransform>

class QPainter;

// How the camera's picture is shown. It is rectified, turned, mirrored and enlarged, in this order. Calibrations look
// at it after the first step, when it still lies as the sensor does. The spots of a profile are given in the
// orientation of that profile's camera, so that they stay on the sample however the user turns the window's picture.

struct TCameraOrientation {
    bool isFlippedHorizontally = false;
    bool isFlippedVertically = false;
    int rotation = 0; // quarter turns against the clock, 0 to 3
    bool operator==(const TCameraOrientation&) const = default;
};

TCameraOrientation OrientationOf(const TProfileCamera& camera);
// Flips cancel out and turns add up.
TCameraOrientation Combine(const TCameraOrientation& a, const TCameraOrientation& b);

// An upright ellipse by its offset from the middle of the picture, with y growing upwards.
struct TSpotShape {
    QPointF offset;
    QSizeF size;
};

// From the sensor's orientation into this one, and back.
TSpotShape OrientSpot(const TSpotShape& spot, const TCameraOrientation& orientation);
TSpotShape UnorientSpot(const TSpotShape& spot, const TCameraOrientation& orientation);

// In mm.
TSpotShape GetCollimatorSpot(const TProfileCollimator& collimator);
// Rounds to 0.01 mm; the rotation stays.
void SetCollimatorSpot(TProfileCollimator& collimator, const TSpotShape& spot);

// Where the beam falls.
struct TCameraAim {
    TSpotShape spot;     // in widths of the frame
    double rotation = 0; // degrees against the clock
    TCameraOrientation orientation;
};

// None without a size of the spot or of the view.
std::optional<TCameraAim> ComputeAimGeometry(const TProfileCamera& camera, const TProfileCollimator& collimator);

struct TCameraScene {
    QImage picture; // rectified
    TCameraOrientation orientation;
    std::optional<TCameraAim> aim;
    double zoom = 1; // towards the aim
    bool showsAim = true;

    QSize Size() const { return orientation.rotation % 2 != 0 ? picture.size().transposed() : picture.size(); }
    // Fills `place`, which has the proportions of Size but for a pixel.
    void Paint(QPainter& painter, const QRectF& place) const;
    QImage Render() const;
};
