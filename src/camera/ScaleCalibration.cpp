#include "camera/ScaleCalibration.h"

#include "camera/Ids.h"
#include "camera/PerspectiveWarp.h"
#include "common/Numbers.h"
#include "platform/Resources.h"
#include "platform/Text.h"
#include "profile/ProfileAccess.h"

static TSpotDetection DetectCircle(const CImageMatrix& gray) {
    constexpr double MOST_UNROUND = 1.5;
    TSpotDetection detection = DetectSpotEllipse(gray, {.edgeFraction = 0.33, .marginFraction = 0.11});
    const auto [shorter, longer] = std::minmax(detection.ellipse.halfWidth, detection.ellipse.halfHeight);
    if (detection.problem == 0 && longer > MOST_UNROUND * shorter)
        detection.problem = IDS_CIRCLE_NOT_ROUND;
    return detection;
}

// The spots are given in the profile's orientation, and must stay where they are on the sample.
static void SetOrientation(THardwareProfile& profile, const TCameraOrientation& orientation) {
    const TCameraOrientation former = OrientationOf(profile.cam);
    if (orientation == former)
        return;
    const TCameraOrientation change = Combine(former, orientation);
    for (std::optional<TProfileCollimator>& collimator : profile.collimators) {
        if (!collimator)
            continue;
        SetCollimatorSpot(*collimator, OrientSpot(UnorientSpot(GetCollimatorSpot(*collimator), former), orientation));
        if (change.isFlippedHorizontally != change.isFlippedVertically)
            collimator->spotRot = 0 - collimator->spotRot;
    }
    profile.cam.imgFlipH = orientation.isFlippedHorizontally;
    profile.cam.imgFlipV = orientation.isFlippedVertically;
    profile.cam.imgRotate = orientation.rotation;
}

std::variant<TCameraScaleResult, TGeometryFailure> MeasureCameraScale(CLiveCamera& camera, double diameter,
                                                                      const THardwareProfile& profile) {
    std::optional<TSummedFrames> frames = GrabGraySum(camera);
    if (!frames)
        return TGeometryFailure{LoadText(IDS_SNAPSHOT_FAILED)};
    TSpotDetection detection = DetectCircle(frames->graySum);
    if (detection.problem != 0) {
        frames->graySum.Negate();
        TSpotDetection inverted = DetectCircle(frames->graySum);
        if (inverted.problem != 0)
            return DescribeDetection(detection);
        detection = std::move(inverted);
    }

    TCameraScaleResult result{{2 * detection.ellipse.halfWidth, 2 * detection.ellipse.halfHeight},
                              diameter,
                              EncodeImageAsJpeg(WithEllipse(frames->first, detection.ellipse, 1)),
                              profile};
    const TCameraOrientation orientation = camera.Scene().orientation;
    const QSizeF shown = OrientSpot({{}, result.circle}, orientation).size;
    result.profile.cam.viewDiam = RoundToStep(frames->first.width() / shown.width() * diameter, 0.05);
    result.profile.cam.viewYDiamK = RoundToStep(shown.width() / shown.height() - 1, 0.001) + 0.0; // never -0
    SetOrientation(result.profile, orientation);
    // Another size may show another part of the sample, so the profile keeps the one in which the scale holds.
    const QSize size = frames->first.size();
    result.profile.cam.warp =
        RescaleCameraWarp(profile.cam.warp, size).value_or(PlainCameraWarp(size.width(), size.height()));
    return result;
}

TArchiveFiles MakeArchiveFiles(const TCameraScaleResult& result) {
    const std::string info =
        SafeFormat("[Camera]\n\nImageWidthPx=%d\nImageHeightPx=%d\n\nCircleWidthPx=%.2f\nCircleHeightPx=%.2f\n"
                   "CircleDiameterMm=%.2f\n\n%s",
                   result.picture.width, result.picture.height, result.circle.width(), result.circle.height(),
                   result.diameter, FormatCameraInfo(result.profile.cam));
    return {ProfileArchiveFile(result.profile), PictureArchiveFile(result.profile, "CameraCircle", result.picture),
            TextArchiveFile(result.profile, "CameraInfo", info)};
}
