#pragma once

#include "camera/ImageMatrix.h"
#include "results/ImageData.h"

#include <QImage>

// Finding things in the camera's pictures, and marking them.

// The mean of red, green and blue.
CImageMatrix ToGray(const QImage& picture);

struct THsvMatrices {
    CImageMatrix hue;        // degrees, below 360
    CImageMatrix saturation; // percent
    CImageMatrix value;      // percent
};
THsvMatrices ToHsv(const QImage& picture);

// Stretches every channel so that `lowest` becomes 0 and `highest` 255.
QImage Levels(const QImage& picture, int lowest, int highest);
// Its smallest element is black, its largest white.
QImage FromMatrix(const CImageMatrix& matrix);

struct TSpotSearch {
    double edgeFraction = 0;   // of the way from the darkest to the brightest place, where the spot begins
    double marginFraction = 0; // of the picture, which is ignored on each side
};

struct TSpotDetection {
    int problem = 0;      // the number of the text that says why this is no spot
    TSpotEllipse ellipse; // all 0 when nothing was found
    CImageMatrix mask;
};

// Finds the one bright, filled ellipse in a picture.
TSpotDetection DetectSpotEllipse(CImageMatrix gray, const TSpotSearch& search);

// Why a calibration has failed, for the user: without a text when they have stopped it.
struct TGeometryFailure {
    std::string text;
    QImage picture = {}; // what the analysis has seen, if it got so far
};
TGeometryFailure DescribeDetection(const TSpotDetection& detection);

// In red.
QImage WithEllipse(const QImage& picture, const TSpotEllipse& ellipse, int penWidth);

// Without data for a null picture.
CImageData EncodeImageAsJpeg(const QImage& picture, int quality = 92);
