#include "camera/GeometryRig.h"

std::optional<TSummedFrames> GrabGraySum(CLiveCamera& camera, const TKeepWaiting& keepWaiting) {
    constexpr int FRAMES = 3;
    TSummedFrames sum;
    for (int count = 0; count < FRAMES; ++count) {
        const QImage frame = camera.GrabRectified(keepWaiting);
        if (frame.isNull())
            return std::nullopt;
        if (count == 0)
            sum = {frame, CImageMatrix(frame.size())};
        sum.graySum.Add(ToGray(frame));
    }
    return sum;
}
