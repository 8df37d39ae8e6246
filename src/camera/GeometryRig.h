#pragma once

#include "camera/LiveCamera.h"
#include "camera/PictureAnalysis.h"

class CDeviceManager;

// What the calibrations work with.
struct TGeometryRig {
    TServices& services;
    CDeviceManager& devices;
    CLiveCamera& camera;
    // The tube has been on, so the instrument's counters no longer hold the last measurement.
    bool hasCounted = false;
};

// Three rectified frames together have less noise than one.
struct TSummedFrames {
    QImage first;
    CImageMatrix graySum;
};
std::optional<TSummedFrames> GrabGraySum(CLiveCamera& camera, const TKeepWaiting& keepWaiting = {});
